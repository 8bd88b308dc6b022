# Generates the game's character files from handwritten tables.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/characters/*.cpp)
file(GLOB tables CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/config/characters/*.xml)
add_executable(make_characters EXCLUDE_FROM_ALL ${sources})
use_pch(make_characters Std)
target_include_directories(make_characters PRIVATE ${CMAKE_SOURCE_DIR})
target_link_libraries(make_characters PRIVATE game)
add_custom_command(OUTPUT characters.stamp DEPENDS make_characters ${tables}
    COMMAND make_characters
    COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/characters.stamp
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM)
add_custom_target(characters DEPENDS characters.stamp)
