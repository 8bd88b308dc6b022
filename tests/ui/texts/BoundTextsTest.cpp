/*
 * Checks that a text shows what a getter returns, and that one adapter can serve different text
 * components. The binding finds the getter and the event by name. After Init, it fills the text
 * when the owning panel starts to appear and again when the event fires, until DeInit ends both.
 */
#include "app/utils/SceneBehaviourExtensions.h"
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/texts/TextAdapter.h"
#include "ui/texts/UIDynamicTextBehaviour.h"

namespace BX::Core::Engine::test {

struct TestPurse : engine::Component {
    int32_t Coins = 42;
    ActionNative<> EventChanged;
    std::string CoinsText() const { return std::to_string(Coins); }
    RECORD(TestPurse)
};
// The fixture passes these two names as strings, so renaming either of them here breaks the
// binding only when the tests run.
DESCRIBE(TestPurse, Base<engine::Component>, EventChanged, OPERATION(CoinsText))

struct BoundTextsTest : engine::CanvasTest {
    BoundTextsTest() {
        Binding.SetGetterComponent(Purse);
        Binding.SetGetterName("CoinsText");
        Binding.SetEventComponent(Purse);
        Binding.SetEventName("EventChanged");
        Binding.FillSample(); // binds the text of the same object
    }
    // Purse, Text and Binding are added to this object as they are initialised, so it has to be
    // declared before them.
    engine::SceneObject& Object = engine::Scene::Create("coins");
    TestPurse& Purse = Object.Add<TestPurse>();
    SpriteText& Text = Object.Add<SpriteText>();
    UILegacy::UIDynamicSpriteTextBehaviour& Binding = Object.Add<UILegacy::UIDynamicSpriteTextBehaviour>();
    UILegacy::Panel& Owner = engine::Scene::Create("panel").Add<UILegacy::Panel>();
};

TEST_F(BoundTextsTest, ATextFollowsItsGetter) {
    Binding.Init(Owner);
    EXPECT_EQ(Text.Text(), "");
    Owner.EventAppearStart.SafeInvoke();
    EXPECT_EQ(Text.Text(), "42");
    Purse.Coins = 7;
    Purse.EventChanged.SafeInvoke();
    EXPECT_EQ(Text.Text(), "7");
    Binding.DeInit();
    Purse.Coins = 8;
    Purse.EventChanged.SafeInvoke();
    Owner.EventAppearStart.SafeInvoke();
    EXPECT_EQ(Text.Text(), "7");
}

TEST_F(BoundTextsTest, WrongNamesAreReported) {
    Binding.SetGetterName("nothing");
    Binding.Init(Owner);
    // A wrong getter name passes Init and fails at the first reading, while the wrong event name
    // below already fails in Init.
    EXPECT_THROW(Owner.EventAppearStart.SafeInvoke(), base::NullReferenceException);
    Binding.DeInit();
    Binding.SetEventName("nothing");
    try {
        Binding.Init(Owner);
        FAIL();
    } catch (const base::Exception& error) {
        EXPECT_EQ(std::string(error.what()), "Null eventInfo on " + SceneBehaviourExtensions::GetFullName(Purse) +
                                                 " nothing owner is " + SceneBehaviourExtensions::GetFullName(Binding));
    }
}

TEST_F(BoundTextsTest, AnAdapterServesEveryKindOfText) {
    TextAdapter adapter;
    // Without a component, setting a text has no effect, and the getters return defaults: an empty
    // text and opaque black.
    adapter.SetText("lost");
    EXPECT_EQ(adapter.Text(), "");
    EXPECT_EQ(adapter.Color(), (engine::Color{0, 0, 0, 1}));

    const auto label = Show(R"({ "name": "label", "components": [ { "type": "Rectangle" }, { "type": "Label" } ] })")
                           .Get<engine::Label>();
    for (const engine::Handle<engine::Component>& component : {engine::Handle<engine::Component>(label), {Text}}) {
        adapter.SetComponent(component);
        EXPECT_EQ(adapter.Component(), component);
        adapter.SetText(std::string(TextAdapter::MaxLength + 1, 'a'));
        EXPECT_EQ(adapter.Text().size(), TextAdapter::MaxLength);
        adapter.SetColor({1, 0, 0, 1});
        EXPECT_EQ(adapter.Color(), (engine::Color{1, 0, 0, 1}));
    }
    // The loop ended with this text, so the check shows that the adapter wrote to the component
    // itself and not just to a copy of its own.
    EXPECT_EQ(Text.Text().size(), TextAdapter::MaxLength);
    adapter.SetComponent(nullptr);
    EXPECT_FALSE(adapter.HasComponent());
}

}
