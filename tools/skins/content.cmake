# The skins of events. They lie among the books' packs: the game loads both in one way.
add_executable(skins ${ROOT}/tools/skins/skins.cpp)
target_link_libraries(skins PRIVATE drawing)

file(MAKE_DIRECTORY ${CONTENT}/LevelBundles)
file(GLOB recipes CONFIGURE_DEPENDS ${ROOT}/assets/skins/*.json)
foreach(recipe ${recipes})
    get_filename_component(name ${recipe} NAME_WE)
    set(pack ${CONTENT}/LevelBundles/${name}.bundle)
    add_custom_command(
        OUTPUT ${pack}
        COMMAND skins ${recipe} ${OBJECTS} ${pack}
        DEPENDS skins ${recipe}
        COMMENT "Skin ${name}" VERBATIM)
    list(APPEND made ${pack})
endforeach()
