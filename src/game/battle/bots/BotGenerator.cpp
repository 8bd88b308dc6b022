/*
 * Creates bots for the battle queue and for the running battle. A queue bot is just a player
 * description with a name, an avatar and a generated account ID. A battle bot takes three steps:
 * NewBot makes the player and an account, one of two paths fills the account, and AddToSession
 * rates the finished party and hands both objects to the session. One path builds heroes from the
 * balance tables with random equipment; the other copies another player's heroes under new IDs.
 * All these IDs come from counters in the generator object, except account IDs that the caller
 * passes.
 */
#include "game/battle/bots/BotGenerator.h"

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/util/ZRRandomUtils.h"
#include "game/effects/formulas/Metascore.h"
#include "logging/Logger.h"

namespace ZR_Core {

using BX::Core::RandomUtils;
using Managers::BalanceManager;
using Utils::ZRRandomUtils;

namespace {

/// The heroes that bots can have. A bot that gets all of them gets them in this order.
const BXList<CharacterViewType> AllowedHeroes{
    CharacterViewType::Swordsman, CharacterViewType::Spearman, CharacterViewType::Axefighter,
    CharacterViewType::Berserk,   CharacterViewType::Rurik,    CharacterViewType::Gunnar,
    CharacterViewType::Brynhildr, CharacterViewType::Ingvarr,  CharacterViewType::Witch,
    CharacterViewType::Strider,   CharacterViewType::Stirfus,  CharacterViewType::Murdoch,
    CharacterViewType::Eogan,     CharacterViewType::Weylin,   CharacterViewType::Galvin,
    CharacterViewType::Fergus};

constexpr int32_t LocketSize = 3;
constexpr int32_t GlyphCount = 5; // of each type
constexpr int32_t NoGlyph = -1;

// Removes the drawn element from the caller's list, so repeated calls draw without repetition. The
// list must not be empty; callers check that first.
template <class T> T PopRandom(BXList<T>& from) {
    const int32_t index = RandomUtils::GetRandomNumber(0, from.Count());
    T element = from[index];
    from.RemoveAt(index);
    return element;
}

// Limits the level to the lowest and highest keys of the ship table, whatever their order: with
// keys 1 to 10, 0 becomes 1 and 12 becomes 10. The table needs at least one entry.
int32_t ClampDrakkarLevel(int32_t level) {
    const auto levels = BalanceManager::Instance().Drakkars.Keys();
    const auto [lowest, highest] = std::ranges::minmax(levels);
    return std::clamp(level, lowest, highest);
}

// Every head whose minimum level has been reached is a candidate, not just those of the current
// level. The balance data must offer at least one head for the lowest ship.
DrakkarHeadType RandomHead(int32_t drakkarLevel) {
    BXList<DrakkarHeadType> heads;
    for (const auto& head : BalanceManager::Instance().DrakkarHeads)
        if (head->MinDrakkarLevel <= drakkarLevel) heads.Add(head->Type);
    return RandomUtils::GetRandomElement(heads);
}

/// Glyphs with the shrine level -1 aren't for bots.
BXList<GlyphDesc> RandomLocket(int32_t shrineLevel) {
    BXList<int32_t> glyphs;
    const auto& active = BalanceManager::Instance().Glyphs->GlyphsActivityBalanceDesc[GlyphActivity::Active];
    for (const GlyphTypeDesc& glyph : active.Glyphs)
        if (glyph.ShrineLevelNeeded != -1 && BalanceManager::IsGlyphAvailable(glyph, shrineLevel))
            glyphs.Add(static_cast<int32_t>(glyph.ID()));
    BXList<GlyphDesc> locket;
    // The locket gets exactly LocketSize entries. Drawn glyphs leave the list, so none is drawn
    // twice; when the list runs out, empty entries fill the rest. With two available glyphs, the
    // result is two entries with five pieces each and one {0, -1}.
    while (locket.Count() < LocketSize)
        locket.Add(glyphs.empty() ? GlyphDesc{0, NoGlyph} : GlyphDesc{GlyphCount, PopRandom(glyphs)});
    return locket;
}

}

// ---- IDs

int32_t GeneratedIds::Next() {
    int32_t last = m_lastId;
    int32_t next = 0;
    // A failed exchange loads the current value into `last`, so each retry computes `next` from
    // fresh data and two threads can't get the same step. The first ID is 1001, and 9999 is
    // followed by 1001 again, so IDs repeat after 8999 calls.
    do next = (last == End ? Start : last) + 1;
    while (!m_lastId.compare_exchange_weak(last, next));
    return next;
}

// Both bounds are rejected, including 1000, which Next() itself doesn't return.
void GeneratedIds::ValidatePlayerId(int32_t id) {
    if (id >= Start && id <= End) throw base::Exception("Player account has ID in not allowed range");
}

// ---- Bots of a queue

base::Ref<QueueClient> BotClientGenerator::CreateBotQueueClient(int32_t connectionID) {
    PlayerDesc player;
    player.AccountID = NextAccountID();
    player.Name = GetRandomName();
    player.Avatar = GetRandomAvatar();
    return base::Make<QueueClient>(player, /*metascore*/ 0, connectionID, /*isBot*/ true);
}

std::string BotClientGenerator::GetRandomName() {
    return RandomUtils::GetRandomElement(BalanceManager::Instance().BotNames)->Name;
}

AvatarType BotClientGenerator::GetRandomAvatar() {
    // The upper bound is exclusive, hence the + 1 to include Default25. This relies on the default
    // avatars having consecutive enum values.
    return static_cast<AvatarType>(RandomUtils::GetRandomNumber(static_cast<int32_t>(AvatarType::Default1),
                                                                static_cast<int32_t>(AvatarType::Default25) + 1));
}

int32_t BotClientGenerator::GenerateRandomMetascoreForBot(int32_t metascore) {
    // A metascore of 1000 gives a value between about 950 and 1050; the cast drops the fraction.
    constexpr float Delta = 0.05f;
    const auto average = static_cast<float>(metascore);
    return static_cast<int32_t>(RandomUtils::GetRandomNumber(average * (1 - Delta), average * (1 + Delta)));
}

// ---- Bots of a battle

std::string BotGenerator::GetRandomName() {
    // Hides the function of the same name in BotClientGenerator: within BotGenerator, an
    // unqualified call draws from CharacterNames instead of BotNames.
    return RandomUtils::GetRandomElement(BalanceManager::Instance().CharacterNames)->Name;
}

bool BotGenerator::IsGenerationDisabled(CharacterViewType characterViewType) const {
    if (IsDisabled(characterViewType)) return true;
    const int32_t season =
        BalanceManager::Instance().GetCharacterBattlePassSeasonIndex(ToCharacterType(characterViewType));
    // The season index counts from 0 and the season number from 1. In season 3, a premium
    // character with index 2 is available (3 > 3 is false), but one with index 3 isn't. Other
    // characters pass whatever their index.
    return season + 1 > m_seasonNumber && IsPremiumCharacter(characterViewType);
}

void BotGenerator::CreateSessionInfoBot(TeamType teamUID, int32_t maxSlots, int32_t drakkarLevel) {
    CreateSessionInfoBot(teamUID, AllowedHeroes, maxSlots, drakkarLevel);
}

void BotGenerator::CreateSessionInfoBot(TeamType teamUID, const BXList<CharacterViewType>& characterTypes,
                                        int32_t maxSlots, int32_t drakkarLevel) {
    CreateBotByTypes(teamUID, GetRandomAvatar(), characterTypes, maxSlots, drakkarLevel);
}

/// Adds a bot with random characters. Each premium character is drawn at most once.
void BotGenerator::CreateSessionInfoBot(TeamType teamUID,
                                        const BotGenerationDifficultyDesc::GenerationSettings& generationSettings,
                                        AvatarType avatar, int32_t maxSlots, int32_t drakkarLevel, int32_t accountID) {
    // Heroes that are ignored or disabled are dropped before the draw, so CreateBotByTypes, which
    // checks again, doesn't reduce the number of characters drawn.
    BXList<CharacterViewType> premium;
    BXList<CharacterViewType> ordinary;
    for (const CharacterViewType hero : AllowedHeroes)
        if (!generationSettings.IgnoredCharacterTypes.Contains(hero) && !IsGenerationDisabled(hero))
            (IsPremiumCharacter(hero) ? premium : ordinary).Add(hero);
    BXList<CharacterViewType> drawn;
    while (drawn.Count() < generationSettings.CharacterCount) {
        const bool isPremium = RandomUtils::GetRandomNumber() < generationSettings.PremiumChancePerCharacter;
        // Once the premium heroes are used up, the draw falls back to ordinary ones. Those stay in
        // their list and can come up repeatedly, so a bot can have several characters of one type.
        // At least one ordinary hero must remain for this.
        drawn.Add(isPremium && !premium.empty() ? PopRandom(premium) : RandomUtils::GetRandomElement(ordinary));
    }
    CreateBotByTypes(teamUID, avatar, drawn, maxSlots, drakkarLevel, accountID);
}

BotGenerator::Bot BotGenerator::NewBot(TeamType teamUID, AvatarType avatar, int32_t maxSlots, int32_t accountID) {
    // An account ID of 0 stands for "none given".
    const int32_t account = accountID != 0 ? accountID : NextAccountID();
    const Bot bot{base::Make<SessionInfoPlayer>(/*isBot*/ true, account, teamUID, maxSlots),
                  base::Make<AccountGameplayInfo>()};
    bot.Player->SetCurrentState(SessionInfoPlayer::State::Loaded);
    bot.Player->SetName("Bot_" + base::ToText(account));
    AccountGameplayInfo& gameplay = *bot.Gameplay;
    gameplay.CurrentResources = {{ResourceType::Premium, 0}, {ResourceType::Silver, 0}};
    gameplay.Avatar.Type = avatar;
    gameplay.AccountLevel = 1;
    gameplay.DeltaTrophiesWin = gameplay.DeltaTrophiesDefeat = 0;
    gameplay.SecretKey = "";
    return bot;
}

void BotGenerator::AddToSession(Bot bot, int32_t trophies) {
    AccountGameplayInfo& gameplay = *bot.Gameplay;
    // Reads the characters and all their equipment, so this must run after the last character has
    // been added.
    gameplay.Metascore = PartyMetascoreCalculator(gameplay.Characters, gameplay.CharactersEquipment,
                                                  gameplay.CharactersDefaultEquipment, gameplay.CharactersEquippedItems)
                             .Metascore();
    gameplay.PlayerTrophies = trophies;
    GameProgram().Session()->AddSessionInfoPlayer(bot.Player, bot.Gameplay);
}

void BotGenerator::CreateBotByTypes(TeamType teamUID, AvatarType avatar,
                                    const BXList<CharacterViewType>& characterViewTypes, int32_t maxSlots,
                                    int32_t drakkarLevel, int32_t accountID) {
    const Bot bot = NewBot(teamUID, avatar, maxSlots, accountID);
    AccountGameplayInfo& gameplay = *bot.Gameplay;
    // Ship, glyphs, head, locket and hero level all derive from this clamped level, so they match
    // even if the caller asks for a level outside the table.
    const int32_t level = ClampDrakkarLevel(drakkarLevel);
    gameplay.DrakarLevel = gameplay.GlyphsLevel = level;
    gameplay.DrakkarHeadType = RandomHead(level);
    gameplay.LocketDescs = RandomLocket(level);
    // Bots with the first ship are beginners, although it would allow higher levels.
    const int32_t heroLevel = level == 1 ? 1 : BalanceManager::Instance().GetCharacterMaxLevelByDrakar(level);
    // Disabled heroes are skipped silently, so the bot can end up with fewer characters than the
    // list has.
    for (const CharacterViewType hero : characterViewTypes)
        if (!IsGenerationDisabled(hero)) CreateCharacterDesc(gameplay, hero, heroLevel);
    AddToSession(bot, 0);
}

static void ThrowLevelUpDice(CharacterDesc& hero) {
    // One round of four throws for each level above the first: a hero of level 4 gets 12 throws,
    // one of level 1 none.
    for (int32_t i = 1; i < hero.Level(); i++)
        for (int32_t* value : {&hero.Ability1Level, &hero.Ability2Level, &hero.HealthIncrement, &hero.DamageIncrement})
            *value += ZRRandomUtils::ThrowDice();
}

void BotGenerator::CreateCharacterDesc(AccountGameplayInfo& gameplayInfo, CharacterViewType viewType, int32_t level) {
    const auto& balance = BalanceManager::Instance();
    CharacterDesc hero;
    hero.DBID = m_characterIds.Next();
    hero.Type = viewType;
    hero.Name = GetRandomName();
    // The level is stored as valor. Set it before ThrowLevelUpDice, which asks the hero for its
    // level.
    hero.Valor = balance.CharacterLevels[level]->NeededValor;
    ThrowLevelUpDice(hero);

    const int32_t rank = balance.GetRankByLevel(level);
    const auto drawRecipe = [&](EquipmentItemType type) {
        return balance.GenerateEqupmentItemType(viewType, type, rank,
                                                balance.GeneralSettings->BotGeneratorItemRankOdds);
    };
    BXDictionary<int32_t, EquipmentItemDesc> items;
    // Turns a recipe into an item with its own ID and returns that ID. Equipment slots hold these
    // item IDs, not recipe numbers.
    const auto makeItem = [&](int32_t recipe) {
        EquipmentItemDesc item;
        item.DBID = m_equipmentIds.Next();
        item.BalanceID = recipe;
        items.Add(item.DBID, item);
        return item.DBID;
    };
    CharacterEquipmentDesc equipment;
    equipment.CharacterID = hero.DBID;
    equipment.ChestID = makeItem(drawRecipe(EquipmentItemType::Chest));
    equipment.HelmetID = makeItem(drawRecipe(EquipmentItemType::Helmet));
    const int32_t left = drawRecipe(EquipmentItemType::LeftWeapon);
    const int32_t right = drawRecipe(EquipmentItemType::RightWeapon);
    // A recipe of 0 means that nothing was found for that hand. If both are 0, the exception is
    // thrown before AddToSession, so the session doesn't get an incomplete bot.
    if (left == 0 && right == 0) {
        const std::string error = base::Format("Failed to generate right weapon for character: {0} Rank: {1} Level: "
                                               "{2} LeftWeaponId: {3} RightWeaponId: {4}",
                                               viewType, rank, level, left, right);
        BX::Core::Logger::LogError(error);
        throw base::Exception(error);
    }
    // A two-handed weapon has a recipe for one hand only, and is equipped in both.
    if (left != 0) equipment.LeftWeaponID = makeItem(left);
    // The left weapon must be made first, as its ID may be reused here. If only the right hand has
    // a recipe, the next line copies in the other direction. Either way both slots then share one
    // item ID, while two recipes give two items.
    equipment.RightWeaponID = right != 0 ? makeItem(right) : equipment.LeftWeaponID;
    if (left == 0) equipment.LeftWeaponID = equipment.RightWeaponID;

    // The hero's ID is the key in all three dictionaries; CloneCharacterDesc looks up equipment by
    // it too.
    gameplayInfo.Characters.Add(hero);
    gameplayInfo.CharactersEquipment.Add(hero.DBID, equipment);
    gameplayInfo.CharactersDefaultEquipment.Add(hero.DBID, {equipment});
    gameplayInfo.CharactersEquippedItems.Add(hero.DBID, items);
}

// ---- Bots that mirror a player

void BotGenerator::CreateMirrorBot(TeamType teamUID, AvatarType avatar, const AccountGameplayInfo& other,
                                   int32_t maxSlots) {
    // Unlike in CreateBotByTypes, levels are copied without clamping and heroes aren't checked
    // with IsGenerationDisabled, so the bot has everything that the player has.
    const Bot bot = NewBot(teamUID, avatar, maxSlots);
    bot.Gameplay->DrakarLevel = other.DrakarLevel;
    bot.Gameplay->GlyphsLevel = other.GlyphsLevel;
    bot.Gameplay->DrakkarHeadType = other.DrakkarHeadType;
    bot.Gameplay->LocketDescs = other.LocketDescs;
    for (const CharacterDesc& hero : other.Characters) CloneCharacterDesc(*bot.Gameplay, other, hero);
    AddToSession(bot, other.PlayerTrophies);
}

void BotGenerator::CloneCharacterDesc(AccountGameplayInfo& gameplayInfo, const AccountGameplayInfo& other,
                                      const CharacterDesc& otherCharacter) {
    CharacterDesc hero;
    hero.DBID = m_characterIds.Next();
    hero.Type = otherCharacter.Type;
    hero.Name = GetRandomName();
    hero.Valor = otherCharacter.Valor;
    // Copied rather than thrown with dice, so that the clone has the same strength as the
    // original.
    hero.Ability1Level = otherCharacter.Ability1Level;
    hero.Ability2Level = otherCharacter.Ability2Level;
    hero.HealthIncrement = otherCharacter.HealthIncrement;
    hero.DamageIncrement = otherCharacter.DamageIncrement;

    const auto& otherItems = other.CharactersEquippedItems[otherCharacter.DBID];
    const auto& otherEquipment = other.CharactersEquipment[otherCharacter.DBID];
    const auto& otherDefault = other.CharactersDefaultEquipment[otherCharacter.DBID];
    BXDictionary<int32_t, EquipmentItemDesc> items;
    BXDictionary<int32_t, int32_t> copies; // a two-handed weapon stays a single item
    const auto copyItem = [&](int32_t id) {
        // If item 20001 is in both hands, the first call creates a copy, say 1005, and the second
        // finds it here and returns 1005 again. A default item that is also equipped shares its
        // copy in the same way.
        if (const int32_t* copy = copies.Find(id)) return *copy;
        EquipmentItemDesc item = otherItems[id];
        item.DBID = m_equipmentIds.Next();
        items.Add(item.DBID, item);
        return copies.Add(id, item.DBID);
    };
    CharacterEquipmentDesc equipment;
    CharacterDefaultEquipmentDesc defaultEquipment;
    equipment.CharacterID = defaultEquipment.CharacterID = hero.DBID;
    for (const auto slot : {CharacterSlotType::Chest, CharacterSlotType::Helmet, CharacterSlotType::RightWeapon,
                            CharacterSlotType::LeftWeapon}) {
        const int32_t equipped = otherEquipment.GetSlotItemDBID(slot);
        const int32_t defaultItem = otherDefault.GetSlotItemDBID(slot);
        equipment.SetSlotItemDBID(slot, copyItem(equipped));
        // A default item that isn't among the player's equipped items can't be copied from there,
        // so the equipped item takes its place as the default.
        defaultEquipment.SetSlotItemDBID(slot, copyItem(otherItems.ContainsKey(defaultItem) ? defaultItem : equipped));
    }
    gameplayInfo.Characters.Add(hero);
    gameplayInfo.CharactersEquipment.Add(hero.DBID, equipment);
    gameplayInfo.CharactersDefaultEquipment.Add(hero.DBID, defaultEquipment);
    gameplayInfo.CharactersEquippedItems.Add(hero.DBID, items);
}

}
