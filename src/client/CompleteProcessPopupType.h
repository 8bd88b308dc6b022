#pragma once

#include "base/Enum.h"

/// The pop-ups of the village. Their texts have IDs like "CompleteProcess_BuildingUpgrade".
ENUM(CompleteProcessPopupType, int32_t, Undefined, Notification,                                             //
     CharacterLevelInc = 100, CharacterBought, CharacterRemove,                                              //
     BuildingUpgrade = 200, DrakarUpgrade, BuildingOpened,                                                   //
     ItemCreate = 300, ItemEquip = 302,                                                                      //
     TakenBattleRewards = 400, LargeCollectBattleAverageTime, NoClustersInRegion, StartedWithWorstPing,      //
     LobbyServerBecameAvailable, DisconnectedFromCommunicationServer, FailedConnectToLobbyServer,            //
     FailedConnectToLobbyServerNeedUpdate, FailedConnectToLobbyServerMaintenance,                            //
     FailedConnectToLobbyServerInternalServerError, FailedConnectToLobbyServerUnauthorized,                  //
     PlayerRespectInc = 500, PlayerRespectDec,                                                               //
     FriendInvite = 600, BattleGroupInvite, FriendLocalCommandSend, FriendInviteSend, BattleGroupInviteSend, //
     FriendRemoveSend, FriendReadyToBattleState, FriendReadyToBattle, FriendNotReadyToBattle, FriendAdded,   //
     FriendRemoved,                                                                                          //
     VIPPointsAdded = 650,                                                                                   //
     ChallengeAttemptChanged = 710, ChallengeGuaranteePointsChanged, ChallengeClosedWithoutPlace,            //
     ChallengeClosed, ChallengeClosedWithPlace, ChallengeRewardReceived, ChallengeFriendLead,                //
     ChallengeLeadershipLoss,                                                                                //
     BlessingStarted = 750, CardStoreUpdate = 752, DailyTasksUpdate,                                         //
     EmailLinkProposal = 800, MaintenanceWarning = 850, AdError = 900, BonusTaken = 950, InviteToClan = 1000)
