/*
 * Sends requests to the village's web service as a logged-in player and checks the status code
 * together with the text of the answer. The requests are handed to the service directly, and
 * SendRequest joins code and text into one string for the checks. Players, groups and glyphs are
 * prepared through the realm first. Most requests change what later ones find, so their order is
 * part of both tests.
 */
#include "base/RecordJson.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "servers/village/HostClient.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::StartsWith;

struct VillageWebTest : testing::Test, TestServers {
    /// Returns the status code and the text of the answer.
    std::string SendRequest(const std::string& token, const std::string& methodAndUrl) const {
        // The first space separates the two parts: "PUT /a?b=1" becomes the method "PUT" and the
        // URL "/a?b=1". The text must contain a space.
        const size_t space = methodAndUrl.find(' ');
        base::HttpRequest request{.Method = methodAndUrl.substr(0, space), .Url = methodAndUrl.substr(space + 1)};
        request.Headers.Add("Authorization", "Bearer " + token);
        const base::HttpResponse answer = Servers->Web.Answer(request);
        // The space is there even if the body is empty, as in "404 ". The checks rely on this when
        // they look for the code and a space.
        return std::to_string(answer.Code) + " " + std::string(base::AsText(answer.Body));
    }
};

TEST_F(VillageWebTest, AcceptsAllowedRequestsAndRejectsOthers) {
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob"), eve = AddPlayer("Eve"), dan = AddPlayer("Dan");
    Servers->Accounts->Change(dan.Info.ID, [](Account& account) { account.Player.IsDeveloper = true; });
    BattleGroups& groups = *Servers->Realm->Groups;
    const int32_t group = groups.Create(ann.Info.ID, {}, {}).Desc.BattleGroupID;
    // Three players are invited, but only Bob joins. The invitations of Eve and Dan stay open,
    // because the requests below reject one and recall the other.
    for (const auto* invited : {&bob, &eve, &dan}) groups.Invite(ann.Info.ID, invited->Info.ID);
    groups.Join(bob.Info.ID, group);
    ServerConnection annsGame(*this, ann), bobsGame(*this, bob); // only players who are online can be leaders
    for (ServerConnection* const game : {&annsGame, &bobsGame}) game->IgnoreOtherMessages();
    const auto glyph = ZR_Core::Managers::BalanceManager::Instance().GlyphTypes[GlyphActivity::Passive][0];
    // There is just one glyph. The attempts that are refused before the first successful start
    // must therefore not use it up.
    Servers->Realm->Villages->Modify(
        ann.Info.ID, [&](HostVillage& village) { village.VillageController->InventoryJunk->AddGlyphs(glyph, 1); });
    // The item belongs to Ann, which is why Bob's request for the same ID ends with "MissingItem".
    const int32_t item = GetVillage(ann).PlayerCharactersEquipmentItems[0]->DBID;
    const auto id = [](const Accounts::Login& player) { return std::to_string(player.Info.ID); };
    // These are building blocks for the table: the name of the enchantment begins in the middle of
    // a path, so that "start" and "apply" can be put in front of it.
    const std::string exchange = "PUT /metagame/player/exchange-resources", groupPath = "/metagame/battle-group/",
                      enchantmentOfItem = "-item-enchantment?equipmentItemId=" + std::to_string(item),
                      start = "PUT /metagame/player/start" + enchantmentOfItem + "&glyphType=" + base::EnumText(glyph),
                      apply = "PUT /metagame/player/apply" + enchantmentOfItem,
                      reject =
                          "DELETE " + groupPath + "invite/reject-incoming/" + id(ann) + "/" + std::to_string(group),
                      moveEnds = "POST /master/master-server/change-challenges-finish-time/600000000";
    // The rows build on each other. Bob can't appoint himself, but once Ann has made him the
    // leader, he may recall Dan's invitation and expel her, while she can no longer expel him.
    // Likewise, an enchantment can be applied only after it was started, and not started twice.
    // Moving a row can change the answers of others.
    const struct {
        const Accounts::Login& Caller;
        std::string MethodAndUrl, Code, Answer;
    } requests[] = {
        {ann, exchange + "?amount=5&from=WoodCommon&to=WoodRare", "200", "Ok"},
        {ann, exchange + "?amount=-5&from=WoodCommon&to=WoodRare", "200", "TooSmallAmount"},
        {ann, exchange + "?amount=5000&from=WoodCommon&to=WoodRare", "200", "NotEnoughResource"},
        {ann, exchange + "?amount=5&from=Gold&to=WoodRare", "400", "from"},
        {bob, start + "&existingSlotIndex=0", "200", "MissingItem"},
        {ann, start + "&existingSlotIndex=9", "200", "InvalidEnchantGlyphSlot"},
        {ann, apply + "&optionSlotIndex=1", "200", "EnchantNotStarted"},
        {ann, start + "&existingSlotIndex=0", "200", "Ok"},
        {ann, start + "&existingSlotIndex=0", "200", "EnchantAlreadyStarted"},
        {ann, apply + "&optionSlotIndex=-1", "200", "InvalidEnchantOptionSlot"},
        {ann, apply + "&optionSlotIndex=1", "200", "Ok"},
        {bob, "POST " + groupPath + "set-admin/" + id(bob), "404", ""},
        {ann, "POST " + groupPath + "set-admin/" + id(bob), "200", ""},
        {bob, reject, "404", ""},
        {eve, reject, "200", ""},
        {bob, "DELETE " + groupPath + "invite/recall-outcoming/" + id(eve), "404", ""},
        {bob, "DELETE " + groupPath + "invite/recall-outcoming/" + id(dan), "200", ""},
        {ann, "POST " + groupPath + "expel/" + id(bob), "404", ""},
        {bob, "POST " + groupPath + "expel/" + id(ann), "200", ""},
        {ann, moveEnds, "403", ""},
        {dan, moveEnds, "200", ""}, // by a minute, in units of 100 nanoseconds
    };
    ChallengeService& challenges = *Servers->Realm->Challenges;
    // The tick comes before the end date is read, so that the challenges are up to date and the
    // date changes later only through the request.
    challenges.Tick();
    const base::DateTime end = challenges.GetPlayerChallenges(ann.Info.ID).Challenges[0].ChallengeDesc.FinishDate;
    for (const auto& [caller, request, code, answer] : requests) {
        // Each request is first sent with an invalid token and must be turned away before anything
        // else is looked at, even where the real caller would get 404 or 403.
        EXPECT_THAT(SendRequest("invalid", request), StartsWith("401")) << request;
        EXPECT_THAT(SendRequest(caller.Info.Token, request), AllOf(StartsWith(code + " "), HasSubstr(answer)))
            << request;
    }
    EXPECT_FALSE(groups.Find(group)) << "Bob has removed the last other member";
    // 600,000,000 units of 100 nanoseconds are 60 seconds. The request was sent four times, twice
    // with an invalid token, once by Ann and once by Dan. An end that is later by exactly one
    // minute shows that only Dan's took effect.
    EXPECT_EQ(challenges.GetPlayerChallenges(ann.Info.ID).Challenges[0].ChallengeDesc.FinishDate,
              end + std::chrono::minutes(1));
}

/// The player chooses between the slot's old glyph, a random one and the new one. If the old and the new one are of the
/// same type, the client offers to repeat the enchantment automatically.
TEST_F(VillageWebTest, OffersTheOldGlyphAndTheNewOne) {
    const auto ann = AddPlayer("Ann");
    const auto& glyphs = ZR_Core::Managers::BalanceManager::Instance().GlyphTypes[GlyphActivity::Passive];
    Servers->Realm->Villages->Modify(ann.Info.ID, [&](HostVillage& village) {
        // The first glyph is used 42 times below, twice at first and 40 times in the loop, and the
        // second one once. 50 of each are enough.
        for (const auto glyph : {glyphs[0], glyphs[1]}) village.VillageController->InventoryJunk->AddGlyphs(glyph, 50);
    });
    const std::string item = std::to_string(GetVillage(ann).PlayerCharactersEquipmentItems[0]->DBID);
    // Starts an enchantment of the first slot and completes it, so that the next call can start
    // another. Option 2 is the last of the three, and the slot holds the given glyph afterwards,
    // which the next call then finds as the old one.
    const auto enchant = [&](CharacterEffectType glyph) { // chooses the last option, which is this glyph
        const std::string answer =
            SendRequest(ann.Info.Token, "PUT /metagame/player/start-item-enchantment?equipmentItemId=" + item +
                                            "&existingSlotIndex=0&glyphType=" + base::EnumText(glyph));
        SendRequest(ann.Info.Token,
                    "PUT /metagame/player/apply-item-enchantment?equipmentItemId=" + item + "&optionSlotIndex=2");
        // The first four characters are the status code and the space, as in "200 ". The rest is
        // the JSON text.
        return base::FromJson<ZR_Core::GlyphSlotResponse>(answer.substr(4)).EnchantInfo;
    };
    EXPECT_FALSE(enchant(glyphs[0])->HasRepeatedEnchant()) << "the slot was empty";
    EXPECT_TRUE(enchant(glyphs[0])->HasRepeatedEnchant());
    // The slot still holds the first glyph from the previous call, so that is the old type here,
    // and the second glyph is the new one.
    const auto other = enchant(glyphs[1]);
    EXPECT_EQ(other->EnchantedPreviousType(), glyphs[0]);
    EXPECT_EQ(other->EnchantedNextType(), glyphs[1]);

    // Whether a slot is added depends on chance. The seed is set right before the loop, so that
    // its course doesn't depend on the random numbers used above.
    BX::Core::RandomUtils::Seed(1);
    float highestChance = 0; // each added slot resets the chance
    // The highest value is kept and not the last one, because a slot that is added late in the
    // loop would set the chance back.
    for (int32_t i = 0; i < 40; ++i) highestChance = std::max(highestChance, enchant(glyphs[0])->NextSlotChance);
    const auto& chances = Rules().EquipmentGlyphExtraSlotChance;
    // The first entry serves as the starting value. A chance that never rose would at best equal
    // it, so the comparison is strict.
    EXPECT_GT(highestChance, chances[0].Chance) << "each attempt increases the chance of another slot";
}

}
}
