file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/main/*.cpp)
add_executable(rimehold ${sources})
use_pch(rimehold Std)
target_link_libraries(rimehold PRIVATE app)
