/*
 * Builds the key of a text from enum names and numbers, has it translated and fills in the values
 * of effects, tasks, cards and rewards. Effect texts take a path of their own: ReplacePlaceholders
 * finds each name in square brackets, MemberTextOf looks it up among the members of the effect's
 * record, and FormatGlyphEffect puts the result in the common frame for glyphs. Task, card and
 * reward texts get their values as argument lists through StringExt, so the order of the arguments
 * must fit the translations.
 */
#include "app/texts/TextProvider.h"

#include "app/texts/LocalizedMembers.h"
#include "app/texts/StringUtils.h"
#include "app/utils/ColorExt.h"
#include "base/Text.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/Singleton.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/records/RewardContents.h"
#include "game/data/util/ChallengeStringUtils.h"
#include "game/data/util/TypeNames.h"

using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::LocalizableInfoAttributeUtils;

// ---- Keys

std::string TextProvider::Underscored(std::string_view name) {
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(name);
}
std::string TextProvider::LowerKey(std::string_view prefix, std::string_view name) {
    return std::string(prefix) + base::ToLower(name);
}
std::string TextProvider::GetChatChannelName(std::string_view channelName) {
    return Translate(LowerKey("channel_name_", channelName));
}
// "D2" pads the number with zeros to two digits: league 3 has the key "lbl_league_name_03". Larger
// numbers keep all their digits.
std::string TextProvider::Numbered(const char* prefix, int32_t number, int32_t digits, const std::string& suffix) {
    return Translate(prefix + base::ToText(number, "D" + std::to_string(digits)) + suffix);
}

std::string TextProvider::GetCharacterName(const ZR_Core::ICharacterInfo& characterInfo) {
    // Without a character record or a custom name, Name() is only the end of a key, and the result
    // is its translation.
    const bool hasCustomName = characterInfo.Character && characterInfo.Character->UseCustomName;
    return hasCustomName ? characterInfo.Name() : Translate("character_name_" + characterInfo.Name());
}

// ---- Values in texts

static std::string TextOf(const base::Member& member, base::AnyRecord record) {
    std::string text;
    member.Get(record.Object, [&](const void* value) {
        if (member.Type->Kind == base::ValueKind::Enum) {
            const base::EnumInfo& names = member.Type->Enum();
            text = names.TextOf(names.Load(value));
        } else {
            // UseNumber calls the lambda with the member's real type. It takes a mutable pointer,
            // so the const is cast away; the lambda only reads the number.
            base::UseNumber(member.Type->Kind, const_cast<void*>(value), [&]<class T>(T& number) {
                if constexpr (std::floating_point<T>) // rounded, since the steps of the levels add up to 0.96000004
                    text = Numbers::LocalizeDecimalPoint(base::ToText(number, "0.###"));
                else
                    text = StringExt::ToDisplayText(number);
            });
        }
    });
    return text;
}

/// Replaces each "[Name]" with what `write` returns for the effect's member. An empty string means that there is no
/// such member.
template <class F>
static std::string ReplacePlaceholders(std::string text, const TextProvider::EffectDesc& effect, F write) {
    for (size_t begin = text.find('['); begin != text.npos; begin = text.find('[', begin)) {
        const size_t end = text.find(']', begin);
        if (end == text.npos) break;
        const std::string name = text.substr(begin + 1, end - begin - 1), valueText = write(name);
        if (valueText.empty())
            BX::Core::Assert::Throw("PropertyInfo not found for property '" + name + "', effect '" +
                                    base::EnumText(effect.CharacterEffectType) + "' !");
        else
            text.replace(begin, end + 1 - begin, valueText);
        // The search goes on behind the inserted text, so brackets in a value aren't taken for
        // placeholders. In "Lasts [Duration] s" with the value "5", `begin` goes from 6 to 7. An
        // unknown name stays in the text, and the step of 1 keeps the loop from finding the same
        // bracket again.
        begin += valueText.empty() ? 1 : valueText.size();
    }
    return text;
}

static std::string MemberTextOf(const TextProvider::EffectDesc& effect, std::string_view name) {
    const base::AnyRecord record = effect.AsRecord();
    const base::Member* member = record.Type.FindMember(name);
    return member ? TextOf(*member, record) : "";
}

std::string TextProvider::ProcessCharacterEffectDesc(std::string desc, const EffectDesc& balanceDesc) {
    return ReplacePlaceholders(std::move(desc), balanceDesc,
                               [&](const std::string& name) { return MemberTextOf(balanceDesc, name); });
}

std::string TextProvider::ProcessCharacterEffectRangeDesc(std::string desc, const EffectDesc& firstDesc,
                                                          const EffectDesc& lastDesc) {
    return ReplacePlaceholders(std::move(desc), firstDesc, [&](const std::string& name) {
        const std::string first = MemberTextOf(firstDesc, name), last = MemberTextOf(lastDesc, name);
        // Two different values become a range: "5" and "20" give "5-20". Equal values are shown
        // once. If only the first effect lacks the member, the last value stands alone; if the
        // last effect lacks it, the result is empty and the name counts as unknown.
        return first.empty() || last.empty() || first == last ? last : first + "-" + last;
    });
}

// ---- Glyphs

static std::string FormatGlyphEffect(const std::string& description) {
    return StringExt::Fill(StringExt::Translate("lbl_glyph_effect"), {description});
}

std::string TextProvider::GetCreatedGlyphDescription(const EffectDesc& desc) {
    return ProcessCharacterEffectDesc(GetShortDescription(ProductType::Glyph, desc.CharacterEffectType), desc);
}
std::string TextProvider::GetGlyphLevelDescription(CharacterEffectType effectType, int32_t level) {
    return FormatGlyphEffect(GetCreatedGlyphDescription(*BalanceManager::Instance().GetGlyphEffect(effectType, level)));
}
std::string TextProvider::GetGlyphLevelMinimizedDescription(CharacterEffectType effectType, int32_t level) {
    const auto effect = BalanceManager::Instance().GetGlyphEffect(effectType, level);
    return FormatGlyphEffect(
        ProcessCharacterEffectDesc(GetMinimizedDescription(ProductType::Glyph, effect->CharacterEffectType), *effect));
}
std::string TextProvider::GetGlyphTotalDescription(CharacterEffectType effectType, int32_t level) {
    if (!IsPassiveGlyph(effectType)) return GetGlyphLevelDescription(effectType, level);
    const BalanceManager& balance = BalanceManager::Instance();
    const int32_t first = ZR_Core::GlyphSlot::DefaultLevel;
    const auto firstEffect = balance.GetGlyphEffect(effectType, first);
    const int32_t highest = first + balance.GetGlyphType(effectType)->LevelsCount; // LevelsCount excludes the first
    // With a first level of 1 and a LevelsCount of 4, the highest level is 5, and a level of 9 is
    // clamped to 5. At the first level, both effects have the same values, so each placeholder
    // gets a single value instead of a range.
    const auto lastEffect = balance.GetGlyphEffect(effectType, std::clamp(level, first, highest));
    return FormatGlyphEffect(ProcessCharacterEffectRangeDesc(
        GetShortDescription(ProductType::Glyph, firstEffect->CharacterEffectType), *firstEffect, *lastEffect));
}
std::string TextProvider::GetCharacterEffectExtendedDescription(const EffectDesc& balanceDesc) {
    return FormatGlyphEffect(ProcessCharacterEffectDesc(
        GetFullDescription(ProductType::Glyph, balanceDesc.CharacterEffectType), balanceDesc));
}
bool TextProvider::HasExtendedCharacterEffectDescription(const EffectDesc& desc) {
    // The key must match the one that GetFullDescription builds through Product, or the answer
    // wouldn't fit the text that GetCharacterEffectExtendedDescription looks up.
    return StringExt::HasTranslate("Product_Glyph_" + base::EnumText(desc.CharacterEffectType) + "_desc_full");
}

// ---- Items

std::string TextProvider::GetDrakkarHeadFullDescription(const ZR_Core::DrakkarHeadBalanceDesc& headDesc) {
    std::string text = Named("drakkar_head_ID_", headDesc.Type, "_desc_full");
    auto members = LocalizableInfoAttributeUtils::GetLocalizableMembers(headDesc.Effect->AsRecord());
    for (const auto& member : CleanupList(members)) { // CleanupList removes members with the value 0
        const std::string valueText =
            std::visit([](auto value) { return StringExt::ToDisplayText(value); }, member.Value);
        // Placeholders are in braces here, unlike the square brackets of glyph texts. A member
        // with the value 0 is gone from the list, so its placeholder isn't replaced.
        text = base::Replace(text, "{" + std::string(member.Name) + "}", valueText);
    }
    return text;
}

std::string TextProvider::GetEquipmentItem(int32_t recipeID, bool isUnique) {
    const auto& recipe = *BalanceManager::Instance().AllRecipes[recipeID];
    // Unique items have one key for each item type, others one for each look: the key ends with
    // "_2" for view type 2.
    return Named("EquipmentItem_", recipe.ResourceItemType,
                 isUnique ? "_unique" : "_" + std::to_string(recipe.ViewType));
}

std::string TextProvider::GetEquipmentTypeNotification(int32_t recipeID) {
    // ToCategory returns a variant. The visitor is compiled for each of its types, and the name of
    // the value that it holds ends the key.
    const auto category = ZR_Core::Enums::ToCategory(BalanceManager::Instance().AllRecipes[recipeID]->ResourceItemType);
    return std::visit([](auto kind) { return Lower("notification_equipment_type_", kind); }, category);
}

static std::string AddColorTag(const std::string& text, engine::Color color) {
    return "<color=" + ColorExt::ToHtmlString(color) + ">" + text + "</color>";
}
std::string TextProvider::GetEquipmentItem(const EquipmentItemDesc& desc, const ColorSettings& colorSettings) {
    return AddColorTag(GetEquipmentItem(desc), colorSettings.GetMaterialColor(desc));
}
std::string TextProvider::Get(const ZR_Core::GlyphDesc& glyphDesc, const ColorSettings& colorSettings) {
    return AddColorTag(Get(ProductType::Glyph, glyphDesc.CharacterEffectType()),
                       colorSettings.GetGlyphActivityColor(glyphDesc.ActivityType()));
}

// ---- Tasks

/// Returns how often the player has completed the task, including a completion whose reward hasn't been taken yet.
static int32_t RepeatCountOf(const ZR_Core::TaskDesc& task, const TextProvider::TaskState& state) {
    const auto repeats = BX::Core::SingletonManual<ITaskRepeats>::Instance();
    const bool isOneMore = task.TaskType() == ZR_Core::TaskType::RepeatableTaskAdvertisementView && state.IsCompleted &&
                           !state.IsRewardTaken;
    // A stored count of 2 becomes 3 while the reward waits, and the extra 1 is gone once it was
    // taken. Without a registered ITaskRepeats, the stored count is 0.
    return (repeats ? repeats->GetTaskRepeatCount(task.ID) : 0) + isOneMore;
}

std::string TextProvider::DescriptionOf(const ZR_Core::TaskDesc& task, const TaskState& state) {
    using ZR_Core::TaskType;
    const TaskType type = task.TaskType();
    const ZR_Core::TaskSettings* settings = task.AdditionalSettings.Get();
    // For a tutorial task with the ID 7, the key starts with "task_tutorial_7_", so it has a text
    // of its own. Other tasks share one key for each type, unless a branch below extends it.
    std::string key =
        "task_" + (state.IsTutorial ? "tutorial_" + std::to_string(task.ID) + "_" : "") + base::EnumText(type);
    if (type == TaskType::GeneralTaskTiedMail || type == TaskType::GeneralTaskConnectSocialNetwork)
        return Translate(key);
    // If `settings` is null, each dynamic_cast gives null too, and the task reaches the general
    // case at the end. The places 1 to 10 add "_1_10" to the key.
    if (const auto* season = dynamic_cast<const ZR_Core::ChallengeSeasonTaskSettings*>(settings))
        return Translate(key + "_" + std::to_string(season->PlaceStart) + "_" + std::to_string(season->PlaceEnd));
    // The values are the count so far, the maximum and the period, in that order. With an empty
    // prefix, the period's name in lower case is the whole key.
    if (const auto* repeated = dynamic_cast<const ZR_Core::RepeatableTaskSettings*>(settings))
        return StringExt::SetMessageArgs(Translate(key), RepeatCountOf(task, state), repeated->MaxCount,
                                         Lower("", repeated->Period));
    if (const auto* upgrade = dynamic_cast<const ZR_Core::UpgradeBuildingTaskSettings*>(settings))
        key += base::EnumText(upgrade->VillageBuildingType);
    if (const auto* taken = dynamic_cast<const ZR_Core::TakeResourcesTaskSettings*>(settings))
        key += base::EnumText(taken->ResourceType);
    // The goal comes first, then the current score, then the further values. Changing this order
    // would put values in the wrong places of the translated texts.
    std::vector<std::string> args{StringExt::ToDisplayText(state.GoalScore),
                                  StringExt::ToDisplayText(state.CurrentScore)};
    args.insert(args.end(), state.Args.begin(), state.Args.end());
    return StringExt::Fill(Translate(key), args);
}

std::string TextProvider::GetTask(const ZR_Core::TaskDesc& taskDesc, const TaskState& state) {
    const std::string description = DescriptionOf(taskDesc, state);
    if (!state.IsCompleted) return description;
    return StringExt::SetMessageArgs(Translate("task_completed_description_format"), description);
}

// ---- Cards and rewards

static std::string HoursText(int32_t hours) { return StringUtils::Duration(base::TimeSpan::FromHours(hours)); }

static std::string TextOf(const TextProvider::CardArgument& argument) {
    return std::visit(
        [](const auto& value) -> std::string {
            if constexpr (std::is_enum_v<std::decay_t<decltype(value)>>)
                return base::EnumText(value);
            else
                return StringExt::ToDisplayText(value);
        },
        argument);
}

std::string TextProvider::GetCardName(CardType type, const std::vector<CardArgument>& args) {
    if (type != CardType::Material) return Named("card_name_", type);
    // A material card is named after its material, so the arguments must start with the type and
    // the quality. A missing argument or one of another type throws.
    return Get(std::get<MaterialType>(args.at(0)), std::get<MaterialQuality>(args.at(1)));
}

std::string TextProvider::GetCardDescription(CardType type, const std::vector<CardArgument>& args) {
    std::vector<std::string> texts;
    // All arguments become plain text first, and the branches below replace those that need more.
    // Each branch relies on the order and types of its card's arguments.
    for (const CardArgument& argument : args) texts.push_back(TextOf(argument));
    if (type == CardType::FastExpirience) {
        texts.at(0) = StringExt::ToDisplayText(std::get<float>(args.at(0)) + 1); // "0.5 more" is shown as "1.5 times"
        texts.at(1) = HoursText(std::get<int32_t>(args.at(1)));
    } else if (type == CardType::Material) {
        // Type and quality merge into one name, so four arguments become three. The new list is
        // built before the assignment, so at(2) and at(3) still read the old texts.
        texts = {GetCardName(type, args), texts.at(2), texts.at(3)};
    } else if (type == CardType::SomeEquipment) {
        texts.at(1) = Translate("character_name_" + texts.at(1));
        texts.at(2) = Translate("equipment_place_" + texts.at(2));
    }
    return StringExt::Fill(Named("card_", type, "_description"), texts);
}

/// The part of the reward's text key that identifies it: "Valor", "Premium", "cardssilver".
static std::string NameOf(const ZR_Core::RewardDesc& reward) {
    const ZR_Core::RewardBalanceDesc& desc = *reward.BalanceDesc;
    if (const auto* resource = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(&desc))
        return base::EnumText(resource->ResourceType);
    if (const auto* cards = dynamic_cast<const ZR_Core::CardsRewardDesc*>(&desc))
        return "cards" + ZR_Core::Utils::ToLowerInvariantWithUnderscores(
                             base::EnumText(BalanceManager::Instance().GetCardSettings(cards->SettingsID)->Type()));
    return base::EnumText(reward.Type());
}

std::string TextProvider::GetLeagueRewardName(const ZR_Core::RewardDesc& rewardDesc) {
    const int32_t count = rewardDesc.RewardCount();
    // The count of a blessing is a number of hours and is shown as a duration. Other counts are
    // amounts: 1500 is shown as "1 500".
    const bool isTime = rewardDesc.Type() == RewardType::Blessing;
    return StringExt::SetMessageArgs(Translate("league_reward_" + Underscored(NameOf(rewardDesc))),
                                     isTime ? HoursText(count) : StringUtils::FormatNumberByDigitNumber3(count));
}

std::string TextProvider::GetChallengeName(const ZR_Core::ChallengeBalanceDesc& challenge) {
    return ZR_Core::Utils::ChallengeStringUtils::GetChallengeName(challenge, &StringExt::Translate);
}
