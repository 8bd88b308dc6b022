# Benchmarks set our code beside what a user would take instead, in one run. They need packages
# that the program doesn't, so they are built by bench/run alone.
file(GLOB benches CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
find_package(benchmark QUIET)
if(benches AND benchmark_FOUND)
    add_executable(bench EXCLUDE_FROM_ALL ${benches})
    use_pch(bench)
    target_link_libraries(bench PRIVATE foundation benchmark::benchmark)
endif()
