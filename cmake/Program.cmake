file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/main/*.cpp)
add_executable(rimehold ${sources})
use_pch(rimehold Std)
target_link_libraries(rimehold PRIVATE devtools) # the last layer, which uses all others
add_dependencies(rimehold rimehold-servers rimehold-battle-host rimehold-reminders) # which it starts, or they for it

# What scripts make for the program to load: models, pictures and sounds. They know themselves what is out of date. The
# packages of Debian's own Python serve them, not those of another one in the path.
add_custom_target(art ALL COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/art/refresh.py VERBATIM)
add_dependencies(rimehold art fighters)
