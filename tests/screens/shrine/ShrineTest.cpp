/*
 * Plays the shrine's screen with taps, clicks and a gamepad, and checks what reaches the village,
 * the host and the enchanting service. Making a glyph waits for an answer that the test sends
 * through Host, whereas enchanting asks a small HTTP gateway inside the test. The first fixture
 * opens the screen and fills up the runes; the second builds on it and stops at the page of an
 * item with one glyph slot. From there a test starts an enchantment, waits for the choice of three
 * glyphs, and takes one by hand or lets the automatic mode run.
 */
#include "village/buildings/Shrine.h"

#include "EnvironmentNumber.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "game/data/kinds/EffectTypes.h"
#include "protocol/metagame/ProductionCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shrine/GlyphScrollItem.h"
#include "screens/shrine/ShrinePanel.h"
#include "servers/Gateway.h"
#include "ui/screens/PanelType.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

#include <sanitizer/allocator_interface.h>

namespace {

using namespace ZR_Client::UI::Village;
using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using namespace std::chrono_literals;

/// The web service that decides the results of enchanting. For each enchantment, it offers the requested glyph
/// three times. The level of the second one rises from offer to offer, unless Improves is false.
class TestEnchantService {
public:
    TestEnchantService() {
        // The profile gets new settings whose address is the gateway's, so this has to happen
        // before the first enchantment. The gateway already exists here, because members are built
        // before the constructor's body runs.
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = m_gateway.Url();
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    }
    // StartCount leaves out refused requests. It rises before the answer is sent, so a test that
    // waits for it knows that the request has arrived, not that the screen shows the offer.
    std::atomic<int> StartCount = 0, NextLevel = 1; ///< NextLevel: of the second glyph in the next offer
    std::atomic<bool> Refuses = false, AddsSlot = false, Improves = true;

private:
    // Serves both steps of an enchantment. A URL with "start-item-enchantment" gets an offer of
    // three glyphs; any other URL counts as the end of an enchantment and only learns whether a
    // slot was added. While Refuses is set, both get code 400 and no counter moves.
    base::HttpResponse Answer(const std::string& url) {
        if (Refuses) return {.Code = 400};
        ZR_Core::GlyphSlotResponse answer;
        answer.Status = ZR_Core::EnchantResponseStatus::Ok;
        answer.EnchantInfo = base::Make<ZR_Core::EnchantInfo>();
        if (const std::string name = "glyphType="; url.find("start-item-enchantment") != url.npos) {
            // Cuts out the value between "glyphType=" and the next "&". If the parameter is the
            // last one, find returns npos and substr takes the rest. The URL must contain the
            // parameter.
            const std::string rest = url.substr(url.find(name) + name.size());
            const auto glyph = base::ParseEnum<CharacterEffectType>(rest.substr(0, rest.find('&')));
            answer.EnchantInfo->SlotIndex = 0;
            ++StartCount;
            // With NextLevel at 1, the offers have the levels 1 1 1, then 1 2 1, then 1 3 1.
            // Without Improves, the counter is only read, so each offer repeats the same levels.
            for (const int level : {1, Improves ? NextLevel++ : NextLevel.load(), 1})
                answer.EnchantInfo->Slots.Add(base::Make<ZR_Core::GlyphSlot>(glyph, level));
        } else {
            answer.SlotAdded = AddsSlot;
        }
        return {.Code = 200, .Body = base::ToBytes(base::AsBytes(base::ToJson(answer, base::CompactJson)))};
    }
    // Declared last, so that it is destroyed first: the handler uses the counters and flags above
    // through the captured pointer.
    const GameServers::Gateway m_gateway{
        {}, {{"/", [this](const base::HttpRequest& request) -> Duskel::Async::Task<base::HttpResponse> {
                  return Answer(request.Url);
              }}}};
};

/// GlyphScrollItem is a class template that no list of the game uses yet.
struct OwnGlyphs final : GlyphScrollItem<OwnGlyphs> {
    RECORD(OwnGlyphs)
};
DESCRIBE(OwnGlyphs, Base<ZRScrollListItem>, m_view)

struct ShrineTest : VillageScreensTest {
    // The screen is already open here, since the Screen member is initialized before this body.
    // The messages sent up to now are dropped, so that a test sees only those that it causes
    // itself.
    ShrineTest() {
        for (const RuneType type : base::EnumValues<RuneType>()) GetInventory().AddRunes(type, 500);
        Host->PopMessages();
    }
    InventoryJunk& GetInventory() const { return *Village().InventoryJunk; }
    void TapLeft(const std::string& path) { Tap(Screen, "window/left/content/ready/" + path); }
    void TapRight(const std::string& path) { Tap(Screen, "window/right/content/ready/" + path); }
    const engine::SceneObject& FindOnRight(const std::string& path) const {
        return *Screen.GetObject().Find("window/right/content/ready/" + path);
    }
    // Searches the screen anew on each call, so the rows match the tab that is open at that
    // moment.
    BXList<engine::Handle<ShrineGlyphScrollItem>> Rows() {
        return Screen.GetObject().GetAllInChildren<ShrineGlyphScrollItem>();
    }

    // Initializing this member enters the building. Derived fixtures can therefore tap on the
    // screen from the start of their constructors.
    ShrinePanel& Screen = EnterBuilding<ShrinePanel>(PanelType::ShrinePanel, VillageBuildingType::Shrine);
};

// Making a glyph takes effect only with the host's answer. The glyph then moves through the places
// of the locket, and must never be in two of them.
TEST_F(ShrineTest, AGlyphIsMadeAndEquipped) {
    const CharacterEffectType glyph = Rows()[0]->Data();
    const int32_t initialCount = CountGlyphs(glyph);
    SavePicture("shrine");
    TapRight("craft/buttons/make");
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdStartRunespellProcessDesc")));
    EXPECT_EQ(CountGlyphs(glyph), initialCount) << "the host hasn't answered yet";
    Host->SendToClient<CmdStartRunespellProcessAnswerDesc>();
    RunPendingWork();
    WaitForScreens();
    EXPECT_GT(CountGlyphs(glyph), initialCount);
    SavePicture("shrine_made");

    // Returns the indexes of the locket places that hold the glyph. Empty places are null and are
    // skipped. A glyph in the third place only gives a list with just 2.
    const auto findInLocket = [&] {
        BXList<int32_t> slots;
        for (int32_t i = 0; i < 3; ++i)
            if (const auto& ownGlyph = Village().InventoryEquip->LocketGlyphs()[i];
                ownGlyph && ownGlyph->BalanceID() == glyph)
                slots.Add(i);
        return slots;
    };
    // The player may already wear this glyph. It has to come off first, or the checks below would
    // find it in an extra place.
    if (!findInLocket().empty()) TapRight("craft/buttons/unequip");
    EXPECT_THAT(findInLocket(), IsEmpty());
    // The names on the screen belong to indexes that start at 0, so "second" is 1. In the second
    // round the glyph still sits at index 1 and is taken off before it goes to index 2.
    for (const auto& [place, index] : {std::pair("second", 1), std::pair("third", 2)}) {
        if (!findInLocket().empty()) TapRight("craft/buttons/unequip");
        // Equipping takes two steps: this button, then a tap on the place that receives the glyph.
        TapRight("craft/buttons/equip");
        SavePicture("shrine_locket");
        TapRight("locket/places/" + std::string(place));
        EXPECT_THAT(findInLocket(), testing::ElementsAre(index));
    }
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdSetGlyphDesc")));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(ShrineTest, MissingRunesLeadToTheTrader) {
    // Takes away the runes that the fixture has added, whatever their type, so that the price
    // can't be paid.
    for (const auto& rune : GetInventory().Runes()) GetInventory().RemoveRune(rune->Type(), rune->Count());
    TapRight("craft/buttons/make");
    VillageSessionTest::WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughRunes);
    // The lack of runes must be noticed before anything is sent to the host.
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

TEST_F(ShrineTest, AGlyphScrollItemShowsItsCountAndCanBeSelected) {
    Show("", MakeWidget("own", "shrine/glyph_row", {0, 0}, R"({ "type": "OwnGlyphs", "m_view": "@own" })"));
    auto& ownGlyphs = GetComponent<OwnGlyphs>("own");
    ownGlyphs.SetDesc({.Count = 7, .BalanceID = int32_t(CharacterEffectType::Lion01)});
    EXPECT_EQ(ownGlyphs.GetObject().Get<ItemView>()->Look().Count, "7");
    ownGlyphs.SetSecondSelected();
    EXPECT_TRUE(ownGlyphs.IsSecondSelected() && !ownGlyphs.IsFirstSelected());
    // The argument is the new total and not a difference: 7 becomes 8, not 15.
    ownGlyphs.ChangeGlyphsCount(8);
    EXPECT_EQ(ownGlyphs.GetObject().Get<ItemView>()->Look().Count, "8");
}

struct EnchantTest : ShrineTest {
    // Takes a glyph type from the passive tab, stocks it, adds an item with an empty slot, and
    // opens that item on the enchanting tab. The order matters: the type is read from a row of the
    // passive tab, and the item must be in the inventory before the list of items opens.
    EnchantTest() {
        TapLeft("tabs/passive");
        RunFrames(5);
        Glyph = Rows()[0]->Data();
        GetInventory().AddGlyphs(Glyph, 30);
        ZR_Core::EquipmentItemDesc axe;
        axe.DBID = 100'000;
        // Any recipe will do, but the ID must be one that the balance knows.
        axe.BalanceID = Balance().CraftingRecipes.begin()->Key;
        axe.GlyphSlots.Add(base::Make<ZR_Core::GlyphSlot>());
        Village().InventoryEquip->AddUnequippedItemToInventory(axe, /*usesReservedSlot*/ false);
        TapRight("tabs/enchant");
        RunFrames(5);
        SavePicture("enchant_items");
        const auto row = Screen.GetObject().GetAllInChildren<ShrineEnchantEquipmentScrollItem>()[0];
        // Kept from the row instead of from the local axe, so GetItemSlot reads the object that
        // the screen works with.
        Item = row->Data();
        TapOn(Screen, row->GetObject());
        Environment->Clock.Advance(1s); // so that the next click isn't part of a double click
        RunFrames(5);
        SavePicture("enchant_item");
    }
    /// Upgrades the shrine, so that it can make glyphs above level 1. The automatic mode ends at the highest level.
    static void RaiseShrine() {
        // The loop's last part finishes the upgrade that its body has started, so no time has to
        // pass. From level 1 this takes two rounds. The global Village is named because a static
        // method can't use the fixture's own.
        for (Shrine& shrine = ::Village().Shrine(); shrine.Level() < 3; shrine.FinishUpgradeProcess())
            shrine.StartUpgrade();
    }
    const ZR_Core::GlyphSlot& GetItemSlot() const { return *Item->GlyphSlots[0]; }
    bool IsChoosing() const { return FindOnRight("enchant/choice").IsActive(); }
    // Needs the page of the item to be open. Returns once the three glyphs are on offer and input
    // is free again, since earlier taps would be lost.
    void StartEnchanting() {
        TapRight("enchant/chosen/places/first");
        StepUntil([&] { return IsChoosing() && IsInputFree(); });
        RunFrames(5);
    }
    // Waits until the choice has closed, whether the player took a glyph or the automatic mode
    // did. The test clock moves on by 50 ms with each check, which StartEnchanting doesn't do.
    void FinishEnchanting() {
        StepUntil([&, this] {
            Environment->Clock.Advance(50ms);
            return !IsChoosing() && IsInputFree();
        });
        RunFrames(5);
    }

    // Built after the screen has opened but before this fixture's constructor body, so the
    // service's address is set before any enchantment starts.
    TestEnchantService Service;
    CharacterEffectType Glyph{};
    base::Ref<ZR_Core::EquipmentItemDesc> Item;
};

TEST_F(EnchantTest, ThePlayerChoosesTheGlyphForAnItem) {
    StartEnchanting();
    // Counted after the start, which has already used up a glyph. Taking the result must not cost
    // another one.
    const int32_t glyphCount = CountGlyphs(Glyph);
    TapRight("enchant/choice/buttons/take");
    EXPECT_TRUE(IsChoosing()) << "the player hasn't chosen a glyph yet";
    TapRight("enchant/choice/options/second");
    SavePicture("enchant_choice");
    // The answer to the next tap carries this flag, so it must be set first. It leads to the
    // message about a new slot.
    Service.AddsSlot = true;
    TapRight("enchant/choice/buttons/take");
    FinishEnchanting();
    EXPECT_EQ(GetItemSlot().GlyphType, Glyph);
    EXPECT_EQ(CountGlyphs(Glyph), glyphCount);
    EXPECT_EQ(GetShownType(), UIMessageBoardType::GlyphSlotGenerated);
    Hide();

    StartEnchanting();
    TapRight("enchant/choice/options/first");
    // The service now answers with an error. The choice closes, but the enchantment stays
    // unfinished.
    Service.Refuses = true;
    TapRight("enchant/choice/buttons/take");
    FinishEnchanting();
    // The service has to answer again before the item is reopened below.
    Service.Refuses = false;
    TapRight("enchant/chosen/back");
    const auto& row = Screen.GetObject().GetAllInChildren<ShrineEnchantEquipmentScrollItem>()[0]->GetObject();
    EXPECT_TRUE(row.Find("glyphs/right/set")->IsActive()) << "the list shows the new glyph";
    TapOn(Screen, row);
    RunFrames(5);
    EXPECT_TRUE(IsChoosing()) << "the unfinished enchantment is still open";
    // Two starts were made on purpose. A third would mean that reopening the item had begun a new
    // enchantment instead of continuing the old one.
    EXPECT_EQ(Service.StartCount, 2);
    EXPECT_THAT(Errors, IsEmpty());
}

/// The first click replaces the list with the item's slots. A click on a slot uses up a glyph.
TEST_F(EnchantTest, ADoubleClickOnAnItemUsesNoGlyph) {
    // A copy with its own ID gives the list a second row, which lies where the item's slot appears
    // later.
    ZR_Core::EquipmentItemDesc second = *Item;
    ++second.DBID;
    Village().InventoryEquip->AddUnequippedItemToInventory(second, /*usesReservedSlot*/ false);
    TapRight("enchant/chosen/back");
    RunFrames(5);
    const Vector3f slot = Screen.Camera()->WorldToScreen(FindOnRight("enchant/chosen/places/first").Position());
    // The clock isn't advanced between the clicks, unlike in the fixture, so they count as a
    // double click.
    for (int click = 0; click < 2; ++click) {
        engine::Input::Current().Report(engine::FingerDown{1, {slot.X, slot.Y + 20}}); // also on the second item
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
    }
    EXPECT_TRUE(FindOnRight("enchant/chosen").IsActive());
    EXPECT_TRUE(IsInputFree()) << "the second click must not start an enchantment";
}

TEST_F(EnchantTest, AGamepadPutsAGlyphIntoAnItem) {
    UseGamepad(true);
    WaitForScreens();
    // Pushes a stick or button for one frame and lets it go for another, so that each call counts
    // as one separate step.
    const auto move = [this](engine::PadPart part, float distance) {
        for (const float value : {distance, 0.0f}) MovePad(part, value), RunFrames(1);
    };
    // Moves up or down to the widget, or else to the right, and presses it.
    const auto press = [&, this](const char* path, float down) {
        // Moves at most 5 steps up or down and then at most 3 to the right, and stops as soon as
        // the control is hovered. A positive stick value means up, so down is negated: 1 moves
        // down, -1 moves up.
        const auto control = FindOnRight(path).Get<BX::Core::Engine::UILegacy::Control>();
        for (int i = 0; i < 5 && !control->Hover(); ++i) move(engine::PadPart::LeftStickY, -down);
        for (int i = 0; i < 3 && !control->Hover(); ++i) move(engine::PadPart::LeftStickX, 1);
        ASSERT_TRUE(control->Hover()) << path;
        move(engine::PadPart::A, 1);
    };
    press("enchant/chosen/places/first", -1);
    // ASSERT_TRUE inside the lambda only leaves the lambda, so the test itself has to stop here.
    if (HasFatalFailure()) return;
    StepUntil([&] { return IsChoosing() && IsInputFree(); });
    RunFrames(5);
    press("enchant/choice/options/second", 1);
    press("enchant/choice/buttons/take", 1);
    if (HasFatalFailure()) return;
    FinishEnchanting();
    EXPECT_EQ(GetItemSlot().GlyphType, Glyph);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(EnchantTest, TheCloseButtonFirstLeadsBackToTheItems) {
    // The header isn't part of the shrine's screen, so the test creates it and has to free it at
    // the end.
    UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
    UseGamepad(true);
    WaitForScreens();
    const auto& header = dynamic_cast<Panel&>(*HeaderPanel::Current()).GetObject();
    const auto close = header.Find("canvas/header/close")->Get<BX::Core::Engine::UILegacy::Control>();
    close->Down();
    close->ClickAndRelease();
    WaitForScreens();
    // One click closes only the page of the item. The shrine itself stays open.
    EXPECT_FALSE(FindOnRight("enchant/chosen").IsActive());
    EXPECT_TRUE(IsVisible(Screen.State()));
    UIManager::VillageHeader.Free();
}

#if __has_feature(address_sanitizer) // the sanitizer counts the allocated memory

/// ENCHANTMENTS=1000 in the environment tries 1000 enchantments, which takes minutes.
TEST_F(EnchantTest, TheAutomaticModeLeaksNoMemoryAndStopsAtAnyMoment) {
    // The shrine allows levels above 1, but the service keeps offering level 1. The automatic mode
    // thus never reaches its goal and runs until it is stopped.
    RaiseShrine();
    Service.Improves = false;
    const int count = EnvironmentNumber("ENCHANTMENTS", 40);
    // Each enchantment uses up a glyph, so the stock has to outlast both runs.
    GetInventory().AddGlyphs(Glyph, 2 * count);
    // Runs the automatic mode until the service has counted this many starts in total, stops it
    // and returns the allocated bytes. The moment of the stop depends on the total: 10 % 7 gives 3
    // further steps of 200 ms, 50 % 7 gives 1.
    const auto enchant = [&](int until) {
        TapRight("enchant/choice/buttons/start");
        for (int next = Service.StartCount + 1; next <= until; ++next) // each enchantment may take a while
            StepUntil([&, this] {
                Environment->Clock.Advance(200ms);
                return Service.StartCount >= next;
            });
        // The player stops at various moments of an enchantment.
        for (int i = until % 7; i > 0; --i) Environment->Clock.Advance(200ms), RunFrames(1);
        // The stop button belongs to the page with the choice, so that page must be showing.
        StepUntil([&] { return IsChoosing() && IsInputFree(); });
        TapRight("enchant/choice/buttons/stop");
        const int countBefore = Service.StartCount;
        // Lets 4 seconds pass on the test clock, in which a mode that was still running would
        // start again.
        for (int i = 0; i < 20; ++i) Environment->Clock.Advance(200ms), RunFrames(1);
        EXPECT_EQ(Service.StartCount, countBefore) << "the player has stopped the automatic mode";
        // Messages kept for the test would otherwise count as leaked memory.
        Host->PopMessages();
        return __sanitizer_get_current_allocated_bytes();
    };
    StartEnchanting();
    // The two runs happen in this order. The first lets one-time allocations happen before the
    // measurement; the second adds count enchantments. With 40 of them, the limit of 100,000 bytes
    // means less than 2,500 per enchantment.
    const size_t bytesBefore = enchant(10), bytesAfter = enchant(10 + count);
    EXPECT_LT(bytesAfter, bytesBefore + 100'000) << "enchanting must not leak memory";
    EXPECT_THAT(Errors, IsEmpty());
}

#endif

TEST_F(EnchantTest, TheAutomaticModeEndsWithTheBestGlyph) {
    RaiseShrine();
    const int32_t best = ::Village().Shrine().MaxGlyphLevel(Glyph);
    ASSERT_EQ(best, 3);
    // The first offer has the levels 1 2 1 and the next one 1 3 1, so the best glyph comes with
    // the second start.
    Service.NextLevel = best - 1;
    StartEnchanting();
    TapRight("enchant/choice/buttons/start");
    RunPendingWork();
    SavePicture("enchant_auto");
    // The mode is stopped before it has asked for another offer, so the count of starts stays at
    // 1.
    TapRight("enchant/choice/buttons/stop");
    RunPendingWork();
    RunFrames(5);
    EXPECT_EQ(Service.StartCount, 1);
    TapRight("enchant/choice/buttons/start");
    // Nobody taps "take" here: the mode must take the level 3 glyph itself and close the choice.
    FinishEnchanting();
    EXPECT_EQ(GetItemSlot().Level, best);
    EXPECT_EQ(Service.StartCount, 2);
    EXPECT_THAT(Errors, IsEmpty());
}

}
