# The interface's pictures (art.pack), the typeface, and the drawing library that the book maker shares.
set(OBJECTS ${ROOT}/node_modules/@lobehub/fluent-emoji-3d/assets)

add_library(drawing STATIC ${ROOT}/tools/art/picture.cpp ${ROOT}/tools/art/shapes.cpp ${ROOT}/tools/art/object.cpp
            ${ROOT}/src/engine/pack.cpp)
target_include_directories(drawing PUBLIC ${ROOT}/src ${ROOT}/tools/art)
target_compile_options(drawing PUBLIC -Wno-missing-field-initializers)
target_link_libraries(drawing PUBLIC PkgConfig::LIBRARIES)

add_executable(art ${ROOT}/tools/art/art.cpp)
target_link_libraries(art PRIVATE drawing)
add_custom_command(
    OUTPUT ${CONTENT}/art.pack
    COMMAND art ${ROOT}/assets/art/art.json ${OBJECTS} ${CONTENT}/art.pack
    DEPENDS art ${ROOT}/assets/art/art.json
    COMMENT "Interface art" VERBATIM)
list(APPEND made ${CONTENT}/art.pack)

# They stand in for letters that the typeface lacks.
foreach(font comfortaa/Comfortaa-Bold droid/DroidSansFallbackFull ancient-scripts/Symbola_hint)
    get_filename_component(name ${font} NAME)
    configure_file(/usr/share/fonts/truetype/${font}.ttf ${CONTENT}/fonts/${name}.ttf COPYONLY)
    list(APPEND made ${CONTENT}/fonts/${name}.ttf)
endforeach()

foreach(style 600SemiBold 700Bold 800ExtraBold)
    configure_file(${ROOT}/node_modules/@expo-google-fonts/baloo-2/${style}/Baloo2_${style}.ttf
                   ${CONTENT}/fonts/Baloo2_${style}.ttf COPYONLY)
    list(APPEND made ${CONTENT}/fonts/Baloo2_${style}.ttf)
endforeach()
