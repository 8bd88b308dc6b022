#pragma once

#include "base/Enum.h"

// What the metagame service and the battles agree on.

namespace ZR_Core::Enums {

FLAGS(ArenaType, int32_t, Lindisfarne = 1, Paris = 2, Trollheim = 4, Breendalen = 8, Nemeton = 16, Ting = 32,
      TestingRoom = 64)

ENUM(BattleMode, int32_t, RealtimeMultiplayer, Rating, Tutorial = 101, Training, Benchmark, Replay, WeeklyMod)

ENUM(BattleEndReason, int32_t, AllDrakarsDead, AllPlayersDead, TimeLeftDrakars, TimeLeftScore, Parity, TeamSurrendered,
     DeathmatchTargetKilled, Domination)

ENUM(ClanRankType, int32_t, Member, Recruiter, Elder, CoLeader, Leader)

ENUM(AvatarType, int32_t, Unknown, Default1, Default2, Default3, Default4, Default5, Default6, Default7, Default8,
     Default9, Default10, Default11, Default12, Default13, Default14, Default15, Default16, Default17, Default18,
     Default19, Default20, Default21, Default22, Default23, Default24, Default25, Facebook = 101, VK)

ENUM(CameraInputType, int32_t, First = 1, Second, Third)

/// What is shown with a player's name: rings of his rank, then those of events.
ENUM(VIPRingType, int32_t, Default, StiresmanDefault = 10, StiresmanFirst, StiresmanSecond, StiresmanThird,
     StiresmanFourth, StiresmanFifth, HevdingDefault = 20, HevdingFirst, HevdingSecond, HevdingThird, HevdingFourth,
     HevdingFifth, JarlDefault = 30, JarlFirst, JarlSecond, JarlThird, JarlFourth, JarlFifth, KonungDefault = 40,
     KonungFirst, KonungSecond, KonungThird, KonungFourth, KonungFifth, BrynhildrRing = 500, Yule, Berserk, Raven, Hel,
     Ragnarok, Jotunheim, Strider, BerserkerRest, ThorFishing, TrollSecret, DwarfDungeon, Jormungand, AxemanStrength,
     YmirStomp, LongHike, SurtForge, ValkyriesFly, YggdrasilRoots, WhirlOfBlades, FeastOfAces, FenrirsHunger,
     RatatoskMessage, EvilAmongShadows, DruidsGrove, FafnirsRebirth, UtgardExpedition, BaldursMessage, DwarvenTreasure,
     Moderator = 1000)

ENUM(VillageBuildingType, uint8_t, Undefined, GreatHall, Smithy, Arsenal, Shrine, Drakkar, Knorr, Shipyard, Ting = 9,
     Videzevud, ClanHall)

}

using namespace ZR_Core::Enums;
