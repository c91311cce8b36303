# Read by CTest. Each suite of a test program becomes one test "FOLDER.Suite", and so one process:
# with all checks on, starting a process costs more than most tests do.
function(list_suites folder program)
    execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE listing)
    string(REGEX MATCHALL "\n[A-Za-z0-9_/]+\\." suites "\n${listing}")
    if(NOT suites)
        message(FATAL_ERROR "${program} lists no tests")
    endif()
    foreach(suite IN LISTS suites)
        string(REGEX REPLACE "[\n.]" "" suite "${suite}")
        add_test(${folder}.${suite} ${program} --gtest_filter=${suite}.*)
        set_tests_properties(${folder}.${suite} PROPERTIES TIMEOUT 300 LABELS ${folder})
    endforeach()
endfunction()
