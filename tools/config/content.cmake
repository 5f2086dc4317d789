# The shipped values of every configuration record.
file(GLOB_RECURSE values CONFIGURE_DEPENDS RELATIVE ${ROOT}/assets/config ${ROOT}/assets/config/*.json)
set(copies "")
foreach(value ${values})
    add_custom_command(OUTPUT ${CONTENT}/config/${value} DEPENDS ${ROOT}/assets/config/${value}
        COMMAND ${CMAKE_COMMAND} -E copy ${ROOT}/assets/config/${value} ${CONTENT}/config/${value})
    list(APPEND copies ${CONTENT}/config/${value})
endforeach()
add_custom_target(config_values ALL DEPENDS ${copies})
