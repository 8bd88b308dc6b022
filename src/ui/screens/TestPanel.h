#pragma once

#include "ui/context/ContextMenuOpener.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/screens/ZRPanel.h"

/// A note on the TestPanel. Its context menu removes it.
class TestNote final : public ZRScrollListItemOf<TestNote> {
public:
    const std::string& Text() const { return m_text->Text(); }
    void SetText(std::string text) { m_text->SetText(std::move(text)); }
    ContextMenuOpener& Menu() const { return *m_menu; }
    RECORD(TestNote)

private:
    engine::Handle<engine::Label> m_text;
    engine::Handle<ContextMenuOpener> m_menu;
};

/// Shows widgets for screenshots: `tools/pictures screen pieces states`. Gives bars and timers sample values.
class PiecesPanel final : public ZRPanel {
public:
    void OnInit() override;
    RECORD(PiecesPanel)
};

/// Shows developers the widgets that screens consist of. A copy of this class and its template is a good start for a
/// new screen.
class TestPanel final : public ZRPanel {
public:
    void OnInit() override;
    ZRScrollList& Notes() const { return *m_notes; }
    void AddNote(const std::string& text);
    RECORD(TestPanel)

private:
    void RemoveNote(TestNote& note) { m_notes->RemoveItem(note); }
    void Close();

    engine::Handle<ZRScrollList> m_notes;
    base::Ref<engine::SceneObject> m_noteTemplate;
    engine::Handle<InputFieldAdapter> m_field;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_close;
};
