#pragma once

#include "game/data/kinds/Metagame.h"

// Cosmetic items that players display. These lists often grow, and each change recompiles all files that include this
// one. So include it only in source files that refer to specific items. For all others, Metagame.h is enough.

namespace ZR_Core::Enums {

ENUM_VALUES(AvatarType, int32_t, Unknown, Default1, Default2, Default3, Default4, Default5, Default6, Default7,
            Default8, Default9, Default10, Default11, Default12, Default13, Default14, Default15, Default16, Default17,
            Default18, Default19, Default20, Default21, Default22, Default23, Default24, Default25, Facebook = 101, VK)

/// Rings shown with a player's name: first those of the VIP status, then those of events and of moderators.
ENUM_VALUES(VIPRingType, int32_t, Default, StiresmanDefault = 10, StiresmanFirst, StiresmanSecond, StiresmanThird,
            StiresmanFourth, StiresmanFifth, HevdingDefault = 20, HevdingFirst, HevdingSecond, HevdingThird,
            HevdingFourth, HevdingFifth, JarlDefault = 30, JarlFirst, JarlSecond, JarlThird, JarlFourth, JarlFifth,
            KonungDefault = 40, KonungFirst, KonungSecond, KonungThird, KonungFourth, KonungFifth, BrynhildrRing = 500,
            Yule, Berserk, Raven, Hel, Ragnarok, Jotunheim, Strider, BerserkerRest, ThorFishing, TrollSecret,
            DwarfDungeon, Jormungand, AxemanStrength, YmirStomp, LongHike, SurtForge, ValkyriesFly, YggdrasilRoots,
            WhirlOfBlades, FeastOfAces, FenrirsHunger, RatatoskMessage, EvilAmongShadows, DruidsGrove, FafnirsRebirth,
            UtgardExpedition, BaldursMessage, DwarvenTreasure, Moderator = 1000)

ENUM_VALUES(SmileyType, int32_t, Laugh = 1, Cry, Evil, Cool, Bad, Beer, Crazy, Facepalm, Berserk, Raven, Hel, Ragnarok,
            Jotunheim, Strider, BerserkerRest, ThorFishing, TrollSecret, DwarfDungeon, Jormungand, AxemanStrength,
            YmirStomp, LongHike, SurtForge, ValkyriesFly, YggdrasilRoots, WhirlOfBlades, FeastOfAces, RatatoskMessage,
            FenrirsHunger, DruidsGrove, EvilAmongShadows, FafnirsRebirth, UtgardExpedition, BaldursMessage,
            DwarvenTreasure)

}
