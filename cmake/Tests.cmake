# tests/ mirrors src/: one test program for each folder, one ctest entry for each test.
# They run in the root of the checkout, so that sources name no absolute path, which no other checkout could share.
find_package(GTest REQUIRED)
include(GoogleTest)
enable_testing()

# Optimising the tests themselves would take a third of a build.
precompile(Tests ${CMAKE_SOURCE_DIR}/tests/Std.h -O0 -DGTEST_HAS_PTHREAD=1)

function(tests folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
    if(NOT sources)
        return()
    endif()
    pieces(sources tests pieces_of_tests 8 ${sources})
    add_executable(test_${folder} ${sources})
    use_pch(test_${folder} Tests)
    target_compile_options(test_${folder} PRIVATE -O0)
    target_include_directories(test_${folder} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(test_${folder} PRIVATE ${ARGN} GTest::gmock GTest::gtest_main)
    if(NOT RIMEHOLD_FLAGS MATCHES "sanitize")
        target_sources(test_${folder} PRIVATE ${CMAKE_SOURCE_DIR}/tests/Unsanitized.cpp)
    endif()
    # ThreadSanitizer would otherwise wait a second for each test that leaves threads of the pool behind. Nothing is
    # played on this machine: the sound servers' own libraries have threads, which no sanitizer can follow.
    # Ten battles take a minute of a fast processor that does nothing else.
    gtest_discover_tests(test_${folder} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        PROPERTIES TIMEOUT 600
        ENVIRONMENT TSAN_OPTIONS=atexit_sleep_ms=0:suppressions=cmake/ThreadSanitizer.supp
        ENVIRONMENT_MODIFICATION ALSOFT_DRIVERS=set:null)
endfunction()

tests(base foundation)
tests(core foundation)
tests(async foundation)
tests(logging foundation)
tests(net standin)
tests(protocol standin)
target_sources(test_protocol PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp) # messages act on battles
add_dependencies(test_protocol fighters)
target_sources(test_protocol PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
tests(standin standin)
file(GLOB player CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/village/player/*.cpp) # he plays over the connection too
list(FILTER player EXCLUDE REGEX "Test.cpp$|TestHost.cpp$")
target_sources(test_standin PRIVATE ${player} ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp
    ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
add_dependencies(test_standin rimehold-servers) # which they start
tests(engine engine)

add_test(NAME Balance.IsWhatItsTablesSay COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/tools/balance/make.py --check)

# What runs on one thread has nothing to show under ThreadSanitizer.
if(NOT RIMEHOLD_FLAGS MATCHES "sanitize=thread")
    set(layers game village app services arena battlehost ui client screens tutorial devtools)
    foreach(layer ${layers})
        tests(${layer} ${layer})
    endforeach()
    tests(battles devtools) # whole ones, with what all layers have for them
    tests(content devtools) # its files name classes of all layers
    foreach(folder ${layers} battles content) # they load what the game loads
        if(TARGET test_${folder})
            add_dependencies(test_${folder} art fighters)
        endif()
    endforeach()
    # They play the desktop, which shows what the program asks for.
    add_dependencies(test_services rimehold-reminders)
    target_link_libraries(test_services PRIVATE PkgConfig::sdbus)
    target_sources(test_services PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
    target_sources(test_battlehost PRIVATE ${player} ${CMAKE_SOURCE_DIR}/tests/village/player/TestHost.cpp
        ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp)
    target_link_libraries(test_battlehost PRIVATE standin) # newcomers bring what the servers give them
    # The player's village, with a host that is played, or without any.
    set(home ${CMAKE_SOURCE_DIR}/tests/village/TestVillage.cpp ${CMAKE_SOURCE_DIR}/tests/client/battle/StoredVillage.cpp
        ${CMAKE_SOURCE_DIR}/tests/client/village/VillageSessionTest.cpp)
    foreach(folder client screens tutorial content)
        set(others ${home}) # than the sources that the folder has itself
        list(FILTER others EXCLUDE REGEX "/tests/${folder}/")
        target_sources(test_${folder} PRIVATE ${others})
        target_link_libraries(test_${folder} PRIVATE standin tutorial) # they ask servers, and open any screen
    endforeach()
    set(arena ${CMAKE_SOURCE_DIR}/tests/game/battle/arena/Arena.cpp)
    target_sources(test_battles PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp ${arena} ${home})
    target_sources(test_content PRIVATE ${CMAKE_SOURCE_DIR}/tests/game/battle/Fight.cpp) # whether texts are true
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
        add_dependencies(${program} art fighters)
    endforeach()
    target_link_libraries(test_services PRIVATE standin) # which plays services of others
    target_link_libraries(screen_pictures PRIVATE standin) # it shows clans
    tests(layout)
    target_sources(test_tutorial PRIVATE ${CMAKE_SOURCE_DIR}/tests/village/player/SameVillage.cpp
        ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp)
    target_sources(test_client PRIVATE ${player} ${arena} ${CMAKE_SOURCE_DIR}/tests/village/TestBattle.cpp)
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${CMAKE_SOURCE_DIR}/cmake/Alone.cmake)
    # What is drawn behaves as it does in a run without a window.
    add_test(NAME Engine.IsTheSameWhenItDraws WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        COMMAND test_engine --gtest_brief=1 --gtest_filter=Camera*:Canvas*:Layout*:LifeCycle*:DevGui*:Animation*:Walker*)
    set_tests_properties(Engine.IsTheSameWhenItDraws PROPERTIES TIMEOUT 300 ENVIRONMENT TESTS_DRAW=1)
    add_test(NAME Screens.LookAsTheyShould WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        COMMAND test_ui --gtest_brief=1 --gtest_filter=TestPanelTest.Fingers*:TestPanelTest.AGamepad*)
    set_tests_properties(Screens.LookAsTheyShould PROPERTIES TIMEOUT 300 ENVIRONMENT "TESTS_DRAW=1;ALSOFT_DRIVERS=null")
    add_test(NAME Program.StartsAndEnds COMMAND rimehold --headless --frames 300)
    set_tests_properties(Program.StartsAndEnds PROPERTIES TIMEOUT 300
        ENVIRONMENT XDG_DATA_HOME=${CMAKE_BINARY_DIR}/data)
    add_test(NAME Program.TellsItsOptions COMMAND rimehold --help)
    add_test(NAME Program.FailsWithoutAPlaceForSettings COMMAND rimehold --headless --frames 300)
    set_tests_properties(Program.FailsWithoutAPlaceForSettings PROPERTIES TIMEOUT 300 WILL_FAIL TRUE
        ENVIRONMENT XDG_DATA_HOME=/proc)
endif()
