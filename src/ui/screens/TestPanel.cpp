/*
 * Fills two developer screens with content. PiecesPanel gives its widgets fixed sample values
 * once, while TestPanel turns each committed text into a list item that can be removed through its
 * context menu.
 */
#include "ui/screens/TestPanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/BattleContainers.h"
#include "ui/timers/UIFormattableTimerBehaviour.h"

DESCRIBE(TestNote, Base<ZRScrollListItem>, m_text, m_menu)
DESCRIBE(PiecesPanel, Base<ZRPanel>)
DESCRIBE(TestPanel, Base<ZRPanel>, m_notes, m_noteTemplate, m_field, m_close)

void PiecesPanel::OnInit() {
    for (const auto& widget : Components()) {
        if (const auto bar = engine::As<UIProgressBarBehaviour>(widget)) bar->SetValue(0.7f);
        if (const auto timer = engine::As<UIFormattableTimerBehaviour>(widget))
            timer->SetTimer(/*remainingSeconds*/ 2530, /*updateInterval*/ 1);
        // Not every widget has a control, hence the check before its name is compared.
        if (widget->Control() && widget->Name().starts_with("focused")) widget->Control()->HoverIn();
    }
}

void TestPanel::OnInit() {
    m_subscriptions.Add(m_field->EventTextCommitted, Method<&TestPanel::AddNote>(this));
    m_subscriptions.Add(m_close->EventClick, Method<&TestPanel::Close>(this));
}

void TestPanel::AddNote(const std::string& text) {
    if (text.empty()) return;
    m_notes->AddItems<TestNote>(*m_noteTemplate, 1, [&](TestNote& note) {
        note.SetText(text);
        // The menu asks for its options after this method has returned, so the callbacks keep a
        // handle to the note instead of the reference.
        note.Menu().SetButtonSettingsesProvider([this, note = engine::Handle(note)] {
            return ContextMenuOpener::Options{
                {.Name = StringExt::Translate("lbl_remove"), .Callback = [this, note] { RemoveNote(*note); }}};
        });
    });
}

void TestPanel::Close() { UIManager::UIDebug.As<UIDebug>()->Back(); }
