# One folder below src/ is one library. It names the folders it stands on and may include
# headers of those (and of what they stand on in turn), never others.
#
#   folder(NAME [ON folder...] [LIBS library...])
function(folder name)
    cmake_parse_arguments(arg "" "" "ON;LIBS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.cpp)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.h)

    set(allowed ${name})
    foreach(lower IN LISTS arg_ON)
        list(APPEND allowed ${${lower}_ALLOWED})
    endforeach()
    list(REMOVE_DUPLICATES allowed)
    set(${name}_ALLOWED ${allowed} PARENT_SCOPE)

    if(NOT sources)
        add_library(${name} INTERFACE)
        target_include_directories(${name} INTERFACE ${CMAKE_CURRENT_SOURCE_DIR})
        target_link_libraries(${name} INTERFACE ${arg_ON} ${arg_LIBS})
        return()
    endif()

    set(stamp ${CMAKE_CURRENT_BINARY_DIR}/${name}.layer)
    add_custom_command(OUTPUT ${stamp}
        COMMAND ${CMAKE_COMMAND} -DNAME=${name} "-DALLOWED=${allowed}" -DSOURCE=${CMAKE_CURRENT_SOURCE_DIR}
                -DSTAMP=${stamp} -P ${CMAKE_SOURCE_DIR}/cmake/check-includes.cmake
        DEPENDS ${sources} ${headers} ${CMAKE_SOURCE_DIR}/cmake/check-includes.cmake
        COMMENT "Includes of ${name}/" VERBATIM)
    add_custom_target(${name}-includes DEPENDS ${stamp})

    add_library(${name} STATIC ${sources})
    add_dependencies(${name} ${name}-includes)
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${arg_ON} ${arg_LIBS})
endfunction()
