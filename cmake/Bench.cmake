# Only bench/run builds the benchmarks, since they need packages that the program doesn't need, such as libraries to
# compare our code to.
file(GLOB benches CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
find_package(benchmark QUIET)
find_package(Protobuf QUIET)
find_package(GTest QUIET) # for helper classes of the tests
if(benches AND benchmark_FOUND AND Protobuf_FOUND AND GTest_FOUND)
    protobuf_generate_cpp(messages message_headers ${CMAKE_SOURCE_DIR}/bench/Player.proto
        ${CMAKE_SOURCE_DIR}/bench/Village.proto)
    add_executable(bench EXCLUDE_FROM_ALL ${benches} ${messages} ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp
        ${CMAKE_SOURCE_DIR}/tests/client/battle/StoredVillage.cpp
        ${CMAKE_SOURCE_DIR}/tests/client/village/VillageSessionTest.cpp
        ${CMAKE_SOURCE_DIR}/tests/engine/physics/DeterminismRun.cpp
        ${CMAKE_SOURCE_DIR}/tests/client/battle/TrainingBattle.cpp
        ${CMAKE_SOURCE_DIR}/tests/game/battle/arena/Arena.cpp ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
    add_dependencies(bench art characters)
    use_pch(bench Std)
    target_include_directories(bench SYSTEM PRIVATE ${CMAKE_CURRENT_BINARY_DIR})
    target_include_directories(bench PRIVATE ${CMAKE_SOURCE_DIR}/tests) # for the tests' helper classes
    target_include_directories(bench SYSTEM PRIVATE /usr/include/imgui)
    target_link_libraries(bench PRIVATE devtools servers benchmark::benchmark protobuf::libprotobuf GTest::gmock)
endif()
