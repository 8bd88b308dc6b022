#pragma once

#include "TempFolder.h"
#include "base/File.h"
#include "base/Text.h"
#include "game/characters/CharacterContent.h"
#include "game/data/util/Pathes.h"
#include "logging/RecordingSink.h"

#include <gtest/gtest.h>

/// Empty content, to which tests add their own files.
struct AnimationData : testing::Test {
    AnimationData() : Files({Folder.Path}) {
        ZR_Core::PlatformUtils::Pathes::ResourcesPath = Folder.Path;
        ZR_Core::PlatformUtils::Pathes::ConfigPath = Folder / "config";
        std::filesystem::create_directories(Folder / "config/characters/swordsman");
    }
    void Write(const std::string& path, const std::string& text) const {
        base::WriteFile(Folder / ("config/characters/" + path), base::AsBytes(text));
    }
    /// Writes the animations "first", "between" and "second", each 2 seconds long. The markers are names with times,
    /// from 0 at the start to 1 at the end: "start_0 0, start_1 0.5". "between" has the same ones as "first".
    void WriteAnimations(const std::string& first, const std::string& second = "") {
        CharacterArrows arrows;
        std::string text = "<AnimationsInfo>";
        for (const auto& [name, markers] : {std::pair{"first", first}, {"second", second}, {"between", first}}) {
            // Positions are stored as alternating times and values.
            arrows.Arrows.Add(
                {.Name = std::string(name) + "_Arrow", .m_animationName = name, .m_positionZ = {0, 0, 2, 4}});
            text += "<Animation Name='walks/" + std::string(name) + "'><Markers>";
            for (const std::string_view marker : base::Split(markers, ", ", base::EmptyParts::Remove))
                text += "<Marker Name='mrk_" + std::string(marker.substr(0, marker.find(' '))) + "' Frame='" +
                        std::string(marker.substr(marker.find(' ') + 1)) + "'/>";
            text += "</Markers></Animation>";
        }
        Write("animations_info.xml", text + "</AnimationsInfo>");
        Files.Arrows.Load(arrows);
        const auto storage = base::Make<AnimInfoStorage>();
        storage->InitFromXml();
        storage->SaveAsBin();
        AnimInfoStorage::Instance().InitFromBin();
    }
    AnimMarkers ReadMarkers(const std::string& markers) {
        WriteAnimations(markers);
        AnimMarkers result;
        result.Init("imported/first"); // the folder doesn't matter
        return result;
    }

    const TempFolder Folder;
    CharacterContent Files;
    Aldermoor::Logging::RecordedLog Log{Aldermoor::Logging::LogEventLevel::Warning};
};
