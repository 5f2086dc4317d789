# The shipped values of every configuration record.
file(GLOB_RECURSE values CONFIGURE_DEPENDS RELATIVE ${ROOT}/assets/config ${ROOT}/assets/config/*.json)
foreach(value ${values})
    add_custom_command(OUTPUT ${CONTENT}/config/${value} DEPENDS ${ROOT}/assets/config/${value}
        COMMAND ${CMAKE_COMMAND} -E copy ${ROOT}/assets/config/${value} ${CONTENT}/config/${value} VERBATIM)
    list(APPEND made ${CONTENT}/config/${value})
endforeach()
