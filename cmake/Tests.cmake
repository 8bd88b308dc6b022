# tests/ mirrors src/: each folder has a test program, and each test has a ctest entry. The tests run in the root of the
# checkout, so their sources contain no absolute paths and can share the compiler cache.
find_package(GTest REQUIRED)
include(GoogleTest)
enable_testing()

# The tests themselves aren't optimised: that would take a third of the build time.
precompile(Tests ${CMAKE_SOURCE_DIR}/tests/Std.h -O0 -DGTEST_HAS_PTHREAD=1)

function(tests folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
    if(NOT sources)
        return()
    endif()
    pieces(sources tests pieces_of_tests 8 ${sources}) # compiles up to 8 files as one
    add_executable(test_${folder} ${sources})
    use_pch(test_${folder} Tests)
    target_compile_options(test_${folder} PRIVATE -O0)
    target_include_directories(test_${folder} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(test_${folder} PRIVATE ${ARGN} GTest::gmock GTest::gtest_main)
    if(NOT RIMEHOLD_FLAGS MATCHES "sanitize")
        # Defines the sanitizer functions that tests call.
        target_sources(test_${folder} PRIVATE ${CMAKE_SOURCE_DIR}/tests/Unsanitized.cpp)
    endif()
    # TSAN_OPTIONS: otherwise ThreadSanitizer would wait a second for each test that leaves threads of the pool running.
    # ALSOFT_DRIVERS: no sound is played, since sanitizers don't support the threads of the sound servers' libraries.
    # TIMEOUT: ten battles take a minute on a fast, idle processor.
    gtest_discover_tests(test_${folder} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        PROPERTIES TIMEOUT 600
        ENVIRONMENT TSAN_OPTIONS=atexit_sleep_ms=0:suppressions=cmake/ThreadSanitizer.supp
        ENVIRONMENT_MODIFICATION ALSOFT_DRIVERS=set:null)
endfunction()

tests(base foundation)
tests(core foundation)
tests(async foundation)
tests(logging foundation)
tests(net servers)
tests(protocol servers)
target_sources(test_protocol PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp) # to test battle messages
add_dependencies(test_protocol characters)
target_sources(test_protocol PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
tests(servers servers)
# The simulated player of test_village, without its TestHost: test_servers uses the real host.
file(GLOB player CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/village/player/*.cpp)
list(FILTER player EXCLUDE REGEX "Test.cpp$|TestHost.cpp$")
target_sources(test_servers PRIVATE ${player} ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp
    ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
add_dependencies(test_servers rimehold-servers) # started by tests
tests(engine engine)

add_test(NAME Balance.MatchesItsTables COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/tools/balance/make.py --check)

# These layers rarely use more than one thread, so they aren't tested with ThreadSanitizer.
if(NOT RIMEHOLD_FLAGS MATCHES "sanitize=thread")
    set(layers game village app services arena battlehost ui client screens tutorial devtools)
    foreach(layer ${layers})
        tests(${layer} ${layer})
    endforeach()
    tests(battles devtools) # complete battles, with all layers
    tests(content devtools) # the content refers to classes of all layers
    foreach(folder ${layers} battles content) # these load the game's content
        if(TARGET test_${folder})
            add_dependencies(test_${folder} art characters)
        endif()
    endforeach()
    add_dependencies(test_servers rimehold-battle-host art characters) # for the battle of a friend
    # These tests simulate the desktop that shows the notifications.
    add_dependencies(test_services rimehold-reminders)
    target_link_libraries(test_services PRIVATE PkgConfig::libsystemd)
    target_sources(test_services PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
    target_sources(test_battlehost PRIVATE ${player} ${CMAKE_SOURCE_DIR}/tests/village/player/TestHost.cpp
        ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
    target_link_libraries(test_battlehost PRIVATE servers) # for the village of new players
    # The player's village with a simulated host, or without one.
    set(home ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp ${CMAKE_SOURCE_DIR}/tests/client/battle/StoredVillage.cpp
        ${CMAKE_SOURCE_DIR}/tests/client/village/VillageSessionTest.cpp)
    foreach(folder client screens tutorial content)
        set(others ${home}) # without the folder's own sources
        list(FILTER others EXCLUDE REGEX "/tests/${folder}/")
        target_sources(test_${folder} PRIVATE ${others})
        target_link_libraries(test_${folder} PRIVATE servers tutorial) # to start servers and open any screen
    endforeach()
    set(arena ${CMAKE_SOURCE_DIR}/tests/game/battle/arena/Arena.cpp)
    target_sources(test_battles PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp ${arena} ${home})
    target_sources(test_content PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp) # to check the numbers in texts
    target_sources(test_devtools PRIVATE ${home})
    # tools/pictures
    add_executable(pictures EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/pictures/Main.cpp)
    add_executable(screen_pictures EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/pictures/Screens.cpp)
    add_executable(place_pictures EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/pictures/Places.cpp)
    add_executable(home_pictures EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/pictures/Home.cpp)
    foreach(program pictures screen_pictures place_pictures home_pictures)
        target_sources(${program} PRIVATE ${home})
        use_pch(${program} Tests)
        target_compile_options(${program} PRIVATE -O0)
        target_include_directories(${program} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
        target_link_libraries(${program} PRIVATE devtools GTest::gmock)
        add_dependencies(${program} art characters)
    endforeach()
    target_link_libraries(test_services PRIVATE servers) # simulates external services
    target_link_libraries(screen_pictures PRIVATE servers) # for clans
    tests(layout)
    target_sources(test_tutorial PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/player/SameVillage.cpp
        ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp)
    target_sources(test_client PRIVATE ${player} ${arena} ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp)
    # Tests that must run alone. ctest reads Alone.cmake after the files that add the tests.
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${CMAKE_SOURCE_DIR}/cmake/Alone.cmake)
    # The engine must behave the same with and without a window.
    add_test(NAME Engine.IsTheSameWhenItDraws WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        COMMAND test_engine --gtest_brief=1 --gtest_filter=Camera*:Canvas*:Layout*:LifeCycle*:DevGui*:Animation*:Walker*)
    set_tests_properties(Engine.IsTheSameWhenItDraws PROPERTIES TIMEOUT 300 ENVIRONMENT TESTS_DRAW=1)
    # These tests also compare pictures of the screens, but only if they draw.
    add_test(NAME Screens.LookAsTheyShould WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        COMMAND test_ui --gtest_brief=1 --gtest_filter=TestPanelTest.Fingers*:TestPanelTest.AGamepad*)
    set_tests_properties(Screens.LookAsTheyShould PROPERTIES TIMEOUT 300 ENVIRONMENT "TESTS_DRAW=1;ALSOFT_DRIVERS=null")
    add_test(NAME Program.StartsAndEnds COMMAND rimehold --headless --frames 300)
    set_tests_properties(Program.StartsAndEnds PROPERTIES TIMEOUT 300
        ENVIRONMENT XDG_DATA_HOME=${CMAKE_BINARY_DIR}/data)
    add_test(NAME Program.PrintsItsOptions COMMAND rimehold --help)
    add_test(NAME Program.FailsWithoutAFolderForSettings COMMAND rimehold --headless --frames 300)
    set_tests_properties(Program.FailsWithoutAFolderForSettings PROPERTIES TIMEOUT 300 WILL_FAIL TRUE
        ENVIRONMENT XDG_DATA_HOME=/proc)
endif()
