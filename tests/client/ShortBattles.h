#pragma once

#include "TempFolder.h"
#include "base/File.h"
#include "engine/device/Folders.h"

#include <fstream>
#include <regex>

/// The game's content, with battles that take seconds and start and end almost without a delay.
struct ShortBattles : TempFolder {
    explicit ShortBattles(int seconds) {
        namespace fs = std::filesystem;
        for (const auto& part : fs::directory_iterator("content"))
            if (part.path().filename() != "balance")
                fs::create_symlink(fs::absolute(part.path()), fs::path(Path) / part.path().filename());
        fs::copy("content/balance", fs::path(Path) / "balance", fs::copy_options::recursive);
        SetValue("battle_settings", "BattleTime", seconds);
        SetValue("battle_settings", "TimeToStartBattle", 500);      // milliseconds
        SetValue("battle_settings", "DelayAfterBattleEnd", 1);      // seconds
        SetValue("general_settings", "BattlePostPrepareTime", 300); // milliseconds
        engine::Folders::Content = Path;
    }
    ~ShortBattles() { engine::Folders::Content = m_previousContent; }

    /// Sets all values with this name in a file of the balance.
    void SetValue(const std::string& file, const std::string& name, int value) const {
        SetValue(file, name, std::to_string(value));
    }
    void SetValue(const std::string& file, const std::string& name, const std::string& value) const {
        const std::string path = Path + "/balance/" + file + ".json";
        const std::regex entry("(\"" + name + "\": )[0-9a-z]+");
        // After "$1", the first digit of the value would count as a part of the group's number.
        const std::string text = std::regex_replace(base::ReadTextFile(path), entry, "$01" + value);
        std::ofstream(path) << text;
    }

private:
    const std::filesystem::path m_previousContent = engine::Folders::Content;
};
