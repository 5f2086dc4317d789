# Paths count from the checkout, so that all checkouts share what one of them compiled, and so that no sign in the
# checkout's own path makes Ninja compile everything each time.
find_program(CCACHE ccache)
if(CCACHE)
    get_filename_component(checkout ${CMAKE_CURRENT_LIST_DIR} DIRECTORY)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${checkout} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()
