# Each file in fuzz/ becomes a program: fuzz/Json.cpp becomes fuzz_Json.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/fuzz/*.cpp)
foreach(source ${sources})
    get_filename_component(name ${source} NAME_WE)
    add_executable(fuzz_${name} ${source})
    use_pch(fuzz_${name} Std)
    target_include_directories(fuzz_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests) # for the tests' helper classes
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    target_link_libraries(fuzz_${name} PRIVATE servers app)
endforeach()
target_link_libraries(fuzz_BattleHost PRIVATE battlehost)
