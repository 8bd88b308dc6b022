#include "app/texts/StringExt.h"
#include "screens/replays/ShareReplayMessageBoard.h"
#include "ui/boards/BoardTest.h"

namespace {

struct ShareReplayTest : BoardTest {
    const base::Ref<ShareReplayMessageBoardSettings> Letter = base::Make<ShareReplayMessageBoardSettings>();
};

TEST_F(ShareReplayTest, WhoAsksGetsWhatTheFieldShows) {
    Letter->ShareMessage = StringExt::Translate("lbl_view_this_battle");
    const auto& board = Ask<ShareReplayMessageBoard>(UIMessageBoardType::ShareReplay, {Letter});
    const auto field = board.GetObject().GetBelow<InputFieldAdapter>();
    EXPECT_EQ(field->Text(), "Watch this battle!");
    for (const char* text : {"Look, my best one", ""}) {
        field->GetObject().Get<ZRInputField>()->SetText(text);
        field->GetObject().Get<ZRInputField>()->OnValueChanged(text);
        EXPECT_EQ(Letter->ShareMessage, text);
    }
    Tap(0);
    EXPECT_THAT(engine::Diary::Take(), testing::ElementsAre("yes"));
}

}
