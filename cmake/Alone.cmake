# Several programs play one battle there, by the machine's clock: nothing else may take its processors.
set_tests_properties(HostedBattleTest.IsTheSameForAllWhoComeAndGo HostedBattleTest.CanBeLeftForGood
    PROPERTIES RUN_SERIAL TRUE)
