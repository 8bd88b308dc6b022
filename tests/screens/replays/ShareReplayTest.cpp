#include "app/texts/StringExt.h"
#include "screens/replays/ShareReplayMessageBoard.h"
#include "ui/boards/BoardTest.h"

namespace {

struct ShareReplayTest : BoardTest {
    const base::Ref<ShareReplayMessageBoardSettings> ShareSettings = base::Make<ShareReplayMessageBoardSettings>();
};

TEST_F(ShareReplayTest, TheCallerReceivesTheEnteredText) {
    ShareSettings->ShareMessage = StringExt::Translate("lbl_view_this_battle");
    const auto& board = ShowBoard<ShareReplayMessageBoard>(UIMessageBoardType::ShareReplay, {ShareSettings});
    const auto field = board.GetObject().GetInChildren<InputFieldAdapter>();
    EXPECT_EQ(field->Text(), "Watch this battle!");
    for (const char* text : {"Look, my best one", ""}) {
        field->GetObject().Get<ZRInputField>()->SetText(text);
        field->GetObject().Get<ZRInputField>()->OnValueChanged(text);
        EXPECT_EQ(ShareSettings->ShareMessage, text);
    }
    Tap(0);
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("yes"));
}

}
