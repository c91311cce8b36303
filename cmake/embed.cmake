# Puts a file into a library as it is: the bytes lie between the C symbols NAME and NAME_end.
#
#   embed(LIBRARY NAME FILE)
function(embed library name file)
    set(source ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    file(CONFIGURE OUTPUT ${source} @ONLY CONTENT [[
asm(R"(
    .section .rodata
    .balign 16
    .global @name@
@name@:
    .incbin "@file@"
    .global @name@_end
@name@_end:
    .byte 0
    .previous
)");
]])
    set_source_files_properties(${source} PROPERTIES OBJECT_DEPENDS ${file})
    target_sources(${library} PRIVATE ${source})
endfunction()
