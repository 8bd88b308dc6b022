/*
 * Defines the routes that change a player's village, the battle groups and the end times of
 * challenges. Village actions go through inVillage, which checks that the rules are loaded and
 * runs the action inside Villages->Modify. Enchanting spans two requests: StartEnchantment leaves
 * three options with the item, and ApplyEnchantment needs that started state to apply one of them.
 * Expected failures of enchanting come back as a status in a normal answer, while the other
 * refusals are thrown as a Refusal with an HTTP status.
 */
#include "base/Clock.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRRandomUtils.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "servers/sites/WebRoutes.h"
#include "servers/village/Realm.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;
using Q = const WebServiceRequest&;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

// A missing parameter makes at() throw and an unknown name makes ParseEnum throw; both become
// BadRequest with the parameter's name as the message.
template <class E> static E EnumOf(Q q, const std::string& name) {
    try {
        return base::ParseEnum<E>(q.Parameters.at(name));
    } catch (const std::exception&) {
        throw Refusal(BadRequest, name);
    }
}
// A missing number reads as -1, so an absent slot or option index fails the range checks below.
static int32_t NumberOf(Q q, const std::string& name) { return q.Get<int32_t>(name, -1); }

// ---- Enchanting items takes two steps: the player gives a glyph for a slot, then chooses one of three

using ZR_Core::GlyphSlotResponse;

/// Picks three glyphs for the player to choose from: the slot's current one, a random one, and the one that the player
/// has given. For an empty slot, two are random. The current one and the given one may be of the same type; the client
/// deals with that. The strength of each is random.
static base::Ref<ZR_Core::EnchantInfo> DrawGlyphs(const VillageController& owner, CharacterEffectType glyph,
                                                  const ZR_Core::EquipmentItemDesc& item, int32_t slot) {
    // The caller must have checked the slot, since it is used as an index here.
    const ZR_Core::GlyphSlot& glyphSlot = *item.GlyphSlots[slot];
    const auto& balance = BalanceManager::Instance();
    BXList<CharacterEffectType> others = balance.GlyphTypes[GlyphActivity::Passive];
    const auto drawOther = [&] {
        if (others.empty()) return glyph;
        const CharacterEffectType type = BX::Core::RandomUtils::GetRandomElement(others);
        others.Remove(type);
        return type;
    };
    // Removing the given and the current type makes the random option differ from both. If types 1
    // to 4 exist, the slot holds 1 and the player gives 2, then 3 or 4 is drawn and the options
    // are 1, 3 or 4, and 2. drawOther also removes what it draws, so the two draws for an empty
    // slot differ, unless the list runs out and it falls back to the given glyph.
    others.RemoveAll([&](CharacterEffectType type) { return type == glyph || type == glyphSlot.GlyphType; });
    const CharacterEffectType first = glyphSlot.GlyphType == NoEffect ? drawOther() : glyphSlot.GlyphType;
    auto choice = base::Make<ZR_Core::EnchantInfo>();
    choice->SlotIndex = slot;
    choice->NextSlotChance = item.EnchantInfo->NextSlotChance; // it grows with each enchantment
    // The order matters: the client later names its choice by its position in this list. The first
    // draw has already happened above, so the second can't repeat it.
    for (const CharacterEffectType type : {first, drawOther(), glyph}) {
        const int32_t maxLevel = owner.Shrine().MaxGlyphLevel(type);
        choice->Slots.Add(base::Make<ZR_Core::GlyphSlot>(type, ZRRandomUtils::DrawBetween(1, maxLevel)));
    }
    return choice;
}

// Each check returns before anything is changed, and HasItem comes before GetItem. An unreadable
// glyph type is no status but a BadRequest from EnumOf.
static GlyphSlotResponse StartEnchantment(const HostVillage& village, Q q) {
    using enum ZR_Core::EnchantResponseStatus;
    const VillageController& owner = *village.VillageController;
    const int32_t id = NumberOf(q, "equipmentItemId"), slot = NumberOf(q, "existingSlotIndex");
    const auto glyph = EnumOf<CharacterEffectType>(q, "glyphType");
    if (!owner.InventoryEquip->HasItem(id)) return {.EnchantInfo = nullptr, .Status = MissingItem};
    const base::Ref<ZR_Core::EquipmentItemDesc> item = owner.InventoryEquip->GetItem(id);
    if (item->EnchantInfo->HasEnchantStarted()) return {.EnchantInfo = nullptr, .Status = EnchantAlreadyStarted};
    if (slot < 0 || slot >= item->GlyphSlots.Count())
        return {.EnchantInfo = nullptr, .Status = InvalidEnchantGlyphSlot};
    // A glyph that isn't passive is reported as missing even if the player owns it, because the
    // random options come from the passive types only.
    if (!owner.InventoryJunk->HasAtLeastOneGlyph(glyph) || ToGlyphActivity(glyph) != GlyphActivity::Passive)
        return {.EnchantInfo = nullptr, .Status = MissingGlyph};
    const auto choice = DrawGlyphs(owner, glyph, *item, slot);
    owner.Shrine().StartItemEnchantment(id, glyph, *choice);
    return {.EnchantInfo = choice, .Status = Ok};
}

/// Decides at random whether an item gets another slot. The chance grows with each enchantment, up to a limit. Items
/// with many slots get no more.
static bool DrawExtraSlot(ZR_Core::EquipmentItemDesc& item) {
    const auto& chances = Rules().EquipmentGlyphExtraSlotChance;
    // Slots beyond the first, which select the entry of the table. With three entries, an item
    // with four slots has extra 3 and gets no more. It isn't negative for a started enchantment,
    // since starting one requires an existing slot.
    const int32_t extra = item.GlyphSlots.Count() - 1;
    if (extra >= chances.Count()) return false;
    // A reference into the item, so a failed draw keeps the raised chance for the next time. With
    // Chance 10 and MaxChance 25, repeated failures give 10, 20, 25 and then 25 again.
    float& chance = item.EnchantInfo->NextSlotChance;
    chance = std::min<float>(chance + chances[extra].Chance, chances[extra].MaxChance);
    // The chance is a percentage: at 20, a random number of 0.15 gives 15 and adds a slot, while
    // 0.2 gives 20 and doesn't.
    if (BX::Core::RandomUtils::GetRandomNumber() * 100 >= chance) return false;
    // After a success the chance builds up anew, using the table's next entry.
    chance = 0;
    return true;
}

static GlyphSlotResponse ApplyEnchantment(const HostVillage& village, Q q) {
    using enum ZR_Core::EnchantResponseStatus;
    const VillageController& owner = *village.VillageController;
    const int32_t id = NumberOf(q, "equipmentItemId"), option = NumberOf(q, "optionSlotIndex");
    if (!owner.InventoryEquip->HasItem(id)) return {.EnchantInfo = nullptr, .Status = MissingItem};
    const base::Ref<ZR_Core::EquipmentItemDesc> item = owner.InventoryEquip->GetItem(id);
    if (!item->EnchantInfo->HasEnchantStarted()) return {.EnchantInfo = nullptr, .Status = EnchantNotStarted};
    if (option < 0 || option >= item->EnchantInfo->Slots.Count())
        return {.EnchantInfo = nullptr, .Status = InvalidEnchantOptionSlot};
    // Drawn only after all checks, because the draw itself changes the item's chance and a refused
    // request must not raise it. It precedes the shrine's call, which needs the result.
    const bool isAdded = DrawExtraSlot(*item);
    owner.Shrine().ApplyItemEnchantment(id, option, isAdded);
    // The answer gets its own copy of the state after the enchantment.
    return {.EnchantInfo = base::Make<ZR_Core::EnchantInfo>(*item->EnchantInfo), .Status = Ok, .SlotAdded = isAdded};
}

// ---- Battle groups

static void Expel(Realm& realm, int32_t account, int32_t member) {
    // The check must come first, because the action below gets only the member and not the account
    // that asks.
    if (!realm.Groups->CanExpel(account, member)) throw Refusal(NotFound);
    realm.GroupActions->Expel(member);
}
static void Recall(Realm& realm, int32_t account, int32_t invited) {
    // The inviter's group may have existed only for this invitation, so it is dissolved after the
    // recall if nobody else is left.
    if (!realm.GroupActions->Recall(account, invited)) throw Refusal(NotFound);
    realm.GroupActions->DissolveIfAlone(account);
}
static void RequireFound(bool isFound) {
    if (!isFound) throw Refusal(NotFound);
}

std::vector<WebRoute> VillageRoutes(base::Ref<Realm> realm) {
    // The index matches the placeholder in the path: for "reject-incoming/12/34", number(q) is 12
    // and number(q, 1) is 34.
    const auto number = [](Q q, size_t i = 0) { return static_cast<int32_t>(q.PathNumbers[i]); };
    const auto inVillage = [realm](Q q, auto action) {
        if (!LoadedVillages::HasRules()) throw Refusal(NotFound); // the balance isn't loaded
        return realm->Villages->Modify(q.AccountId, [&](HostVillage& village) { return action(village, q); });
    };
    const auto exchange = [](HostVillage& village, Q q) {
        return base::Json(base::EnumText(village.Exchange(
            NumberOf(q, "amount"), EnumOf<CraftingCurrencyType>(q, "from"), EnumOf<CraftingCurrencyType>(q, "to"))));
    };
    /// Only for developers, since all players share the challenges.
    const auto shiftEndTimes = [realm](Q q) {
        // An account that can't be found is refused in the same way as one that isn't a
        // developer's.
        const std::optional<Account> account = realm->Accounts->Find(q.AccountId);
        if (!account || !account->Player.IsDeveloper) throw Refusal(Forbidden);
        realm->Challenges->ShiftEndTimes(base::TimeSpan(q.PathNumbers[0]));
    };
    return {
        {"PUT", "/metagame/player/exchange-resources", [=](Q q) { return inVillage(q, exchange); }},
        {"PUT", "/metagame/player/start-item-enchantment", [=](Q q) { return inVillage(q, StartEnchantment); }},
        {"PUT", "/metagame/player/apply-item-enchantment", [=](Q q) { return inVillage(q, ApplyEnchantment); }},
        {"POST", "/metagame/battle-group/set-admin/{0}",
         [=](Q q) { RequireFound(realm->GroupActions->SetLeader(q.AccountId, number(q))); }},
        {"POST", "/metagame/battle-group/expel/{0}", [=](Q q) { Expel(*realm, q.AccountId, number(q)); }},
        // {0} is the player who has sent the invitation, and {1} the group. The group is enough to find the invitation.
        {"DELETE", "/metagame/battle-group/invite/reject-incoming/{0}/{1}",
         [=](Q q) { RequireFound(realm->GroupActions->Decline(q.AccountId, number(q, 1))); }},
        {"DELETE", "/metagame/battle-group/invite/recall-outcoming/{0}",
         [=](Q q) { Recall(*realm, q.AccountId, number(q)); }},
        {"POST", "/master/master-server/change-challenges-finish-time/{0}", shiftEndTimes},
    };
}

}
