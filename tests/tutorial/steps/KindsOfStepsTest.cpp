#include "base/File.h"
#include "base/RecordType.h"
#include "tutorial/steps/TutorialAction.h"

#include <filesystem>

#include <gtest/gtest.h>

/// Designers can use any step, so each type must be tested: either on a tutorial screen of the game, since tests
/// play all of them, or in a test of its own.
TEST(KindsOfStepsTest, EachKindIsTested) {
    std::string screensAndTests;
    for (const char* folder : {"content/resources/templates/tutorial", "content/resources/templates/ui/tutorial",
                               "content/resources/templates/benchmark", "tests/tutorial"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
            if (file.is_regular_file()) screensAndTests += base::ReadTextFile(file.path().string());
    const std::set<std::string_view> bases{"TutorialAction", "TutorialActionWithHideSettings", "InstantStep",
                                           "PointingStep", "PlayerTutorialAction"};
    int count = 0;
    for (const base::RecordType* kind : base::RecordType::All()) {
        if (!kind->Is(base::RecordTypeOf<TutorialAction>()) || !kind->Traits().Create ||
            bases.contains(kind->SimpleName()))
            continue;
        ++count;
        EXPECT_NE(screensAndTests.find('"' + std::string(kind->SimpleName()) + '"'), std::string::npos) << kind->Name();
    }
    EXPECT_GT(count, 140);
}
