#pragma once

#include "engine/devgui/DevGui.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Component.h"

/// Logs the loaded assets and their sizes, so that two points in time can be compared. Its buttons are on the right
/// side of the screen, and the developer menu shows or hides them.
class DetectLeaks final : public engine::Component, public engine::IDeveloperTool {
public:
    bool Visible() const noexcept { return m_visible; }
    void SetVisible(bool isVisible);

    /// Writes a list of all assets of a class to a log file, such as "DumpTexture.txt".
    template <class T> static void DumpObjects(bool withDebugLog, bool orderBySize) {
        std::vector<const engine::Asset*> assets;
        const auto loaded = engine::Resources::Loaded();
        for (const auto& object : loaded)
            if (const auto asset = base::As<T>(object)) assets.push_back(asset.Get());
        Dump(base::TypeName<T>(), std::move(assets), withDebugLog, orderBySize);
    }
    static void SaveDump(const std::string& dump, const std::string& fileName);
    RECORD(DetectLeaks)

private:
    void OnStarted() override;
    void OnGui(engine::DevGui& gui) override;
    static void Dump(const std::string& type, std::vector<const engine::Asset*> assets, bool withDebugLog,
                     bool orderBySize);

    bool m_visible = false;
    bool m_orderBySize = true;
};
