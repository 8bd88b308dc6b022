# These tests run several programs in real time, so no other test may run at the same time.
set_tests_properties(HostedBattleTest.IsTheSameForAllPlayersWhoJoinAndLeave HostedBattleTest.CanBeLeftForGood
    PROPERTIES RUN_SERIAL TRUE)
