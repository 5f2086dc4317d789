# Sounds: every recipe in assets/sounds becomes content/sounds/NAME.wav.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/*.cpp)
add_executable(sounds ${sources})
target_compile_options(sounds PRIVATE -O3 -ffast-math)
target_link_libraries(sounds PRIVATE PkgConfig::LIBRARIES)

file(MAKE_DIRECTORY ${CONTENT}/sounds)
file(GLOB recipes CONFIGURE_DEPENDS ${ROOT}/assets/sounds/*.json)
foreach(recipe ${recipes})
    get_filename_component(name ${recipe} NAME_WE)
    set(wave ${CONTENT}/sounds/${name}.wav)
    add_custom_command(OUTPUT ${wave} COMMAND sounds ${recipe} ${wave} DEPENDS sounds ${recipe}
                       COMMENT "Sound ${name}" VERBATIM)
    list(APPEND made ${wave})
endforeach()
