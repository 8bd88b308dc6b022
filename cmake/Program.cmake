file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/main/*.cpp)
add_executable(rimehold ${sources})
use_pch(rimehold Std)
target_link_libraries(rimehold PRIVATE devtools) # the top layer, which uses all others
add_dependencies(rimehold rimehold-servers rimehold-battle-host rimehold-reminders) # helper programs that run with it

# Generates the models, pictures and sounds that the program loads. The script skips files that are up to date. It
# needs packages of Debian's Python, so it must not use another Python in the path.
add_custom_target(art ALL COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/art/refresh.py VERBATIM)
add_dependencies(rimehold art characters) # Characters.cmake generates the files of the characters
