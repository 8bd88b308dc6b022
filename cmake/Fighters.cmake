# Generates the character files that the game loads from handwritten tables.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/fighters/*.cpp)
file(GLOB tables CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/config/characters/*.xml)
add_executable(make_fighters EXCLUDE_FROM_ALL ${sources})
use_pch(make_fighters Std)
target_include_directories(make_fighters PRIVATE ${CMAKE_SOURCE_DIR})
target_link_libraries(make_fighters PRIVATE game)
add_custom_command(OUTPUT fighters.stamp DEPENDS make_fighters ${tables}
    COMMAND make_fighters
    COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/fighters.stamp
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM)
add_custom_target(fighters DEPENDS fighters.stamp)
