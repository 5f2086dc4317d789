# One rule per book: a changed recipe makes only its own packs again.
add_executable(books ${ROOT}/tools/books/books.cpp ${ROOT}/tools/books/recipe.cpp ${ROOT}/tools/books/packs.cpp)
target_link_libraries(books PRIVATE drawing)

set(SCENERY ${ROOT}/assets/art/scenery.json)
file(MAKE_DIRECTORY ${CONTENT}/LevelBundles)
file(GLOB recipes CONFIGURE_DEPENDS ${ROOT}/assets/books/*.json)
foreach(recipe ${recipes})
    get_filename_component(name ${recipe} NAME_WE)
    set(packs ${CONTENT}/LevelBundles/${name}.bundle ${CONTENT}/LevelBundles/${name}_preview.bundle)
    add_custom_command(
        OUTPUT ${packs}
        COMMAND books ${OBJECTS} ${SCENERY} ${CONTENT}/LevelBundles ${recipe}
        DEPENDS books ${recipe} ${SCENERY}
        COMMENT "Book ${name}" VERBATIM)
    list(APPEND made ${packs})
endforeach()
