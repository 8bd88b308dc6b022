/*
 * Checks that what is shown and heard of character effects matches the battle, and that content
 * files only use names that exist. The fixture starts effects on the hero of a training battle
 * through the battle's own effect manager, then looks at the renderers and the played effects that
 * result. The content tests need no battle: they collect names from JSON files with regular
 * expressions and compare the sets.
 */
#include "base/File.h"
#include "client/presentation/FightersTest.h"
#include "client/presentation/characters/effects/CharacterEffectRenderers.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/EffectFight.h"
#include "game/effects/kinds/Spirits.h"

#include <regex>

namespace {

using testing::IsEmpty;

struct CharacterEffectsTest : FightersTest {
    CharacterEffectsTest() {
        Await(SoundManager::Instance().LoadBattleSounds(BattleMode::Training, "Breendalen"));
        // The cast to a reference throws if the character isn't human, so a wrong setup fails here
        // and not in a test.
        Hero = &dynamic_cast<CharacterRendererHuman&>(FindVisibleCharacter());
        Hero->Character().SetGodMode(true);
        // Must come last, so that errors logged during the setup aren't blamed on the first
        // effect.
        LoggedErrors.clear();
    }
    /// Starts an effect with its usual settings, except for the members in `json`.
    base::Ptr<CharacterEffect> StartEffect(CharacterEffectType type, const char* json = "{}") {
        const auto activate = base::Make<ZR_Core::EffectActivateDesc>();
        // The JSON is applied on top of the type's balance settings: {"Duration": 30} replaces the
        // duration only, and {} changes nothing.
        activate->SetDirectBalanceDesc(base::Ref(&JsonSerializer::Populate(*EffectFight::GetEffectDesc(type), json)));
        // The hero is both owner and target, so the effect belongs to the character whose renderer
        // the tests observe.
        activate->OwnerUID = activate->TargetUID = Hero->Character().UID();
        activate->OwnerAccountID = Hero->Character().AccountID();
        activate->ActivateTime = TimeManager::BattleHostTime();
        return Battle->BattleController->CharacterEffectManager->Create(*activate);
    }
    static CharacterEffectRenderers& Renderers() { return *BattleRenderer::Instance().CharacterEffectRenderers; }
    /// Counts only the hero's effects, since others use abilities at the same time.
    std::ptrdiff_t CountHeroEffects() const {
        return std::ranges::count(Renderers().Renderers, Hero.Get(),
                                  [](const auto& shown) { return shown->CharacterRenderer.Get(); });
    }
    static std::vector<engine::Handle<EffectInfo>> FindPlayedEffects(std::string_view name) {
        std::vector<engine::Handle<EffectInfo>> played;
        // The result keeps the order of the active effects. The spirit test depends on this when
        // it takes the second entry for the later spirit.
        for (const auto& link : EffectManager::Instance().ActiveEffects().LinkedReferences())
            if (link->Source()->EffectName() == name) played.push_back(link->Source());
        return played;
    }

    base::Ptr<CharacterRendererHuman> Hero;
};

/// Each type's look must start and end with the effect, and mustn't request missing content.
TEST_F(CharacterEffectsTest, EveryTypeStartsAndEnds) {
    EXPECT_GT(Renderers().RendererPrototypes.Count(), 80);
    for (const auto& [type, prototype] : Renderers().RendererPrototypes) {
        SCOPED_TRACE(base::EnumText(type));
        const auto previousCount = CountHeroEffects();
        const auto effect = StartEffect(type);
        ASSERT_TRUE(effect);
        // Compares both directions: an effect that the hero doesn't keep, such as one that ends at
        // once, mustn't have a look either.
        EXPECT_EQ(Renderers().Effects.ContainsKey(effect), Hero->Character().CharacterEffects.Contains(effect))
            << "an effect is shown exactly while the hero has it";
        RunFrames(8);
        // Some effects end by themselves within the eight frames, and those mustn't be ended
        // twice.
        if (!effect->Finished()) effect->DeregisterImmediately(FinishMode::Normal);
        RunFrames(2);
        EXPECT_FALSE(Renderers().Effects.ContainsKey(effect));
        // In the meantime, other characters may have used their abilities on the hero.
        EXPECT_LE(CountHeroEffects(), previousCount + 3) << "the effects of this type must have ended";
        // Other characters may log errors about their animations.
        std::erase_if(LoggedErrors, [](const std::string& error) { return error.starts_with("Marker"); });
        EXPECT_THAT(LoggedErrors, IsEmpty());
        // Each type starts with an empty list, so an error is reported under the type named by the
        // trace.
        LoggedErrors.clear();
    }
}

TEST_F(CharacterEffectsTest, EachAbilityHasALook) {
    for (const auto& ability : ZR_Core::Managers::BalanceManager::Instance().Abilities)
        EXPECT_TRUE(Renderers().RendererPrototypes.ContainsKey(ability->AbilityType()))
            << base::EnumText(ability->AbilityType()) << " has no row in KINDS, art/effects/abilities.py";
}

TEST_F(CharacterEffectsTest, ACharacterThatBecomesVisibleHasAllItsEffects) {
    // The long duration keeps the effect from running out before the test ends it.
    const auto effect = StartEffect(CharacterEffectType::Defence01, R"({"Duration": 30})");
    ASSERT_EQ(FindPlayedEffects("guarded").size(), 1u);
    EXPECT_TRUE(FindPlayedEffects("guarded")[0]->GetObject().IsPartOf(Hero->GetObject()));
    Hero->SetRenderVisible(false);
    // Removes the look while the hero is hidden, so the one found below must have been started
    // anew by SetRenderVisible. A count of exactly 1 also excludes a duplicate.
    EffectManager::Instance().StopAllEffects();
    Hero->SetRenderVisible(true);
    EXPECT_EQ(FindPlayedEffects("guarded").size(), 1u);
    effect->Finish(FinishMode::Normal);
    RunFrames(1);
    EXPECT_THAT(FindPlayedEffects("guarded"), IsEmpty());
}

/// Spirits fly one after another, in arcs: from the staff to the first target, and from there to the second.
TEST_F(CharacterEffectsTest, SpiritsFlyFromTargetToTarget) {
    const auto effect = StartEffect(CharacterEffectType::EvilSpirit, R"({"SpiritTravelTime": 1})");
    auto& spirits = dynamic_cast<CharacterEffectSpirit&>(*effect);
    // The hero himself and dead characters can't be targets here. The farthest and the nearest of
    // the others are chosen below.
    const auto others = Battle->BattleController->CharacterManager->Objects.FindAll(
        [&](const auto& character) { return character->Alive && character.Get() != &Hero->Character(); });
    const auto getDistance = [&](const auto& character) {
        return Vector3f::Distance(character->Position(), Hero->Character().Position());
    };
    const auto firstTarget = *std::ranges::max_element(others, {}, getDistance); // far from the staff
    const auto secondTarget = *std::ranges::min_element(others, {}, getDistance);
    for (const auto& target : {firstTarget, secondTarget}) {
        // The count is read before the target is added, so the delay is 0 for the first target and
        // one travel time for the second. The second spirit thus starts when the first one
        // arrives.
        const float delay = float(spirits.AffectedTargets.Count()) * spirits.SpiritTravelTime();
        spirits.AffectedTargets.Add(
            {base::Ref<ITarget>(target.Get()), TimeManager::BattleHostTime() + delay, /*IsReached*/ false});
    }
    // Raised by hand because the targets were also entered by hand. The look of the spirits starts
    // from this event.
    spirits.EventAreaEffectActivated.SafeInvoke(spirits);
    const auto fly = [&](float seconds) {
        // Runs whole frames until the time is used up, so the last frame may go slightly beyond
        // it.
        for (; seconds > 0; seconds -= Step) RunFrames(1);
        return FindPlayedEffects("evil_spirit");
    };
    const auto first = fly(spirits.SpiritTravelTime() / 2);
    ASSERT_EQ(first.size(), 1u);
    EXPECT_GT(first[0]->GetObject().Position().Y, 3) << "the spirit is halfway there";
    // Together with the first half, 1.01 travel times have passed.
    const auto both = fly(spirits.SpiritTravelTime() * 0.51f); // the second spirit has just started
    ASSERT_EQ(both.size(), 2u);
    // The second spirit must start at the first target. That one was chosen far from the hero, so
    // a spirit that wrongly started at the staff would be outside the tolerance.
    const Vector3f start = ShownCharacters->GetControllerItem(*firstTarget).TagTarget->Position();
    EXPECT_LT(Vector3f::Distance(both[1]->GetObject().Position(), start), 1.5f);
}

TEST_F(CharacterEffectsTest, AnAttackHasAtMostOneTrail) {
    CharacterAttackTrailController trails;
    JsonSerializer::Populate(trails,
                             R"({"_trailAnimationSettings": [{"Animation": "Attack 1"}, {"Animation": "Attack 1"}]})");
    // Only Init is inside the check: the settings, with the same animation twice, must load
    // without an exception and be rejected afterwards.
    EXPECT_THROW(trails.Init(*Hero), base::ArgumentException);
}

// ---- Names in designers' files

std::set<std::string> FindNames(const std::filesystem::path& folder, const char* pattern) {
    std::set<std::string> names;
    const std::regex expression(pattern);
    // Throws if the folder doesn't exist, so a wrong path or working directory fails the test
    // instead of giving an empty set.
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.path().extension() != ".json") continue;
        const std::string text = base::ReadTextFile(file.path());
        // The matches refer to the text, which must therefore outlive the loop. Only the first
        // group of each match is kept, and the set drops repeated names.
        for (std::sregex_iterator match(text.begin(), text.end(), expression), end; match != end; ++match)
            names.insert((*match)[1]);
    }
    return names;
}

TEST(EffectContent, FightersOnlyPlayExistingEffects) {
    const std::filesystem::path generatedFolder = "content/generated/resources";
    // The raw strings need a delimiter of their own, because the patterns contain a closing
    // bracket followed by a quote, which would end a plain raw string.
    const std::set<std::string> effects = // defined in EffectManager.json
        FindNames(generatedFolder / "templates/scripts", R"re("m_effectName": "(\w+)")re");
    // Guards against a pattern that no longer fits the files.
    EXPECT_GT(effects.size(), 50u);
    // The first folder includes the scripts with the definitions, so these are read again and
    // simply match themselves.
    for (const auto& folder : {generatedFolder / "templates", generatedFolder / "entity",
                               std::filesystem::path("content/resources/templates/characters")})
        for (const std::string& name : FindNames(folder, R"re("m_effectName": "(\w+)")re"))
            EXPECT_TRUE(effects.contains(name)) << name;
}

/// Players must see the glyphs in their hero's equipment, and all effects that can be removed. Figureheads need no
/// icon.
TEST(EffectContent, LastingEffectsHaveAnIcon) {
    const std::string file = "content/resources/templates/ui/battle/effects/display.json";
    const std::string icons = base::ReadTextFile(file);
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        const EffectTypeInfo* info = EffectTypeInfo::Find(type);
        // Types without an entry in the table are skipped as well, because their category is
        // unknown.
        if (!info || info->Category == CharacterEffectCategory::DrakkarHead) continue;
        // The name is searched together with its quotes, so a longer name that merely contains it
        // doesn't count.
        if (info->Category == CharacterEffectCategory::SpellGlyph || info->DispelCategory != DispelCategory{})
            EXPECT_NE(icons.find('"' + base::EnumText(type) + '"'), std::string::npos)
                << base::EnumText(type) << " is missing in " << file;
    }
}

TEST(SoundContent, AllReferencedSoundsExist) {
    const std::set<std::string> sounds =
        FindNames("content/generated/resources/audio/schemes", R"re("res:audio/clips/\w+/(\w+)")re");
    // Finds single sounds: "hitSound": "axe" gives axe. Empty values don't match, since at least
    // one character is required.
    std::set<std::string> references = FindNames("content", R"re("\w*[sS]ound(?:Name)?": "(\w+)")re");
    const std::regex word("\\w+");
    // Finds lists and captures everything between the brackets, which the inner loop splits into
    // words: "axe", "bow" gives axe and bow. Lists that contain objects are left out by the
    // excluded braces.
    for (const std::string& list : FindNames("content", R"re("\w*[sS]ound(?:Names)?": \[([^\]{}]+)\])re"))
        for (std::sregex_iterator name(list.begin(), list.end(), word), end; name != end; ++name)
            references.insert(name->str());
    // Without this, patterns that find nothing would let the loop below pass without a single
    // check.
    EXPECT_GT(references.size(), 100u);
    for (const std::string& name : references) EXPECT_TRUE(sounds.contains(name)) << name;
}

}
