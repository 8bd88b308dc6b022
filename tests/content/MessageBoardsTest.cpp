/*
 * Goes through all rows of the table of message boards and looks up the settings class, the
 * template and the translations that each one names. What can't be found is gathered in one text,
 * so a single failure lists the gaps of all boards.
 */
#include "app/texts/StringExt.h"
#include "base/RecordType.h"
#include "engine/Headless.h"
#include "engine/resources/Resources.h"
#include "ui/boards/BoardTypes.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {
namespace {

struct MessageBoardsTest : engine::Headless {
    // Returns the missing names, each after a space, or an empty text if the row is complete. A
    // row without a settings class is fine.
    std::string FindMissingParts(const BoardType& row) {
        std::string missing;
        if (const std::string settings = row.SettingsClass(); !settings.empty() && !base::RecordType::Find(settings))
            missing += " " + settings;
        if (!HasTemplate(row)) missing += " " + row.AssetPath();
        std::vector<std::string> texts{"MessageBoard_" + base::EnumText(row.Type)};
        const bool hasArgument = std::string_view(row.Title).find('{') != std::string::npos; // the key isn't complete
        if (!hasArgument) texts.push_back(row.Title);
        // A button can be null, from which no std::string may be made. It becomes an empty text,
        // which the loop below skips.
        for (const char* button : row.Buttons) texts.push_back(button ? button : "");
        for (const std::string& text : texts)
            if (!text.empty() && !StringExt::HasTranslate(text)) missing += " " + text;
        return missing;
    }
    /// Caches the result, so that a template that several boards share is loaded only once.
    bool HasTemplate(const BoardType& row) {
        // A new entry starts as false and is set only once, so a template that can't be loaded
        // isn't tried again either. Loading isn't enough: the object must also have a
        // ZRMessageBoardPanel.
        const auto [entry, isNew] = m_templates.try_emplace(row.Template);
        if (isNew) {
            const auto found = engine::Resources::Load<engine::SceneObject>(row.AssetPath());
            entry->second = found && found->Get<ZRMessageBoardPanel>();
        }
        return entry->second;
    }

private:
    std::map<std::string, bool> m_templates;
};

/// Lists the settings, templates and texts that are missing.
TEST_F(MessageBoardsTest, HaveSettingsTemplatesAndTexts) {
    std::string all;
    for (const BoardType& row : BoardType::All())
        if (const std::string missing = FindMissingParts(row); !missing.empty())
            all += base::EnumText(row.Type) + ":" + missing + "\n";
    EXPECT_EQ(all, "");
}

}
}
