#pragma once

#include "engine/devgui/DevGui.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Component.h"

/// Writes down what is loaded, with its size, so that two moments can be compared: buttons at the right side of the
/// screen, which the developers' menu shows.
class DetectLeaks final : public engine::Component, public engine::IDeveloperTool {
public:
    bool Visible() const noexcept { return m_visible; }
    void SetVisible(bool isVisible);

    /// All assets of a class, into the file "DumpTexture.txt" among the logs.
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
