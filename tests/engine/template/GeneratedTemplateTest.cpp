/*
 * Generates templates for component classes from nothing but a path and the described fields. The
 * last part of the path names the class; its handles to objects and components become children,
 * and its lists get a sample row. The classes below cover the cases in which a field is filled in
 * or stays empty.
 */
#include "engine/template/GeneratedTemplate.h"

#include "base/Describe.h"
#include "engine/assets/Sprite.h"

namespace engine {
namespace {

struct IAnything {
    virtual ~IAnything() = default;
};
struct SampleButton : Component {
    Handle<SampleButton> Next; // has the same class: a generated template would be infinite
    std::string Label;
    // This has to run after the object has been named. A generated child is named after its field,
    // so the label of m_close becomes "m_close".
    void FillSample() override { Label = Name(); }
    RECORD(SampleButton)
};
DESCRIBE(SampleButton, Base<Component>, Next, Label)

struct SampleWidget : Component {
    // The pure virtual method makes it impossible to create this class itself. A field of this
    // type needs a derived class such as SampleSwitch.
    virtual void Press() = 0;
    RECORD(SampleWidget)
};
DESCRIBE(SampleWidget, Base<Component>)

struct SampleSwitch : SampleWidget {
    void Press() override {}
    RECORD(SampleSwitch)
};
DESCRIBE(SampleSwitch, Base<SampleWidget>)

struct SampleRow {
    Handle<SampleWidget> Widget;
    base::Ref<Sprite> Icon;
    RECORD(SampleRow)
};
DESCRIBE(SampleRow, Widget, Icon)

struct SamplePanel : Component {
    Handle<SampleButton> m_close;
    Handle<SceneObject> m_holder;
    Handle<IAnything> m_anything;
    base::Ref<SceneObject> m_row;
    int32_t m_count = 3;
    RECORD(SamplePanel)
};
DESCRIBE(SamplePanel, Base<Component>, m_close, m_holder, m_anything, m_row, m_count)

struct SampleList : Component {
    BXList<SampleRow> m_rows;
    RECORD(SampleList)
};
DESCRIBE(SampleList, Base<Component>, m_rows)

TEST(GeneratedTemplate, HasAChildForEachObjectOrComponentField) {
    const auto root = GenerateTemplate("Templates/Scripts/UI/samplepanel");
    ASSERT_TRUE(root);
    const Handle<SamplePanel> panel = root->Get<SamplePanel>();
    // The path has the class name in lower case, but the object gets the spelling of the class.
    EXPECT_EQ(root->Name(), "SamplePanel");
    EXPECT_EQ(root->ChildCount(), 2); // m_close and m_holder: m_anything can be any class, and m_row is an asset
    EXPECT_EQ(panel->m_close->Label, "m_close");
    EXPECT_EQ(panel->m_holder, root->Find("m_holder"));
    // Generated children are spread out instead of lying on top of each other.
    EXPECT_NE(panel->m_holder->Position(), panel->m_close->GetObject().Position());
    EXPECT_FALSE(panel->m_anything);
}

TEST(GeneratedTemplate, ListsHaveOneRowWithTheWidgetsThatCanBeGenerated) {
    const auto root = GenerateTemplate("Templates/Scripts/UI/SampleList");
    const auto& rows = root->Get<SampleList>()->m_rows;
    ASSERT_EQ(rows.Count(), 1);
    // The operator is called by name to get the plain pointer that dynamic_cast needs.
    EXPECT_TRUE(dynamic_cast<SampleSwitch*>(rows[0].Widget.operator->())); // SampleWidget is abstract
    EXPECT_TRUE(rows[0].Icon) << "unlike other assets, sprites are filled in";
}

TEST(GeneratedTemplate, RequiresAConfiguredFolderAndAnExistingClass) {
    // The class exists, so it is the folder that makes this fail.
    EXPECT_FALSE(GenerateTemplate("entity/controllers/SamplePanel"));
    EXPECT_FALSE(GenerateTemplate("templates/scripts/NoSuchClass"));
}

}
}
