/// Takes pictures of any screen or board, in the village from content/server/village/, without servers. Village
/// screens include the village's header. Examples:
///
///     tools/pictures screen SmithPanel               build/pictures/screen_SmithPanel.png
///     tools/pictures screen QuitGame                 a board, by its type
///     tools/pictures screen 960x720 russian pieces   pieces.json, smaller and in Russian. Any panel's template works
///     tools/pictures screen gamepad SmithPanel       with a gamepad
///     tools/pictures screen veteran SmithPanel       for a player who has played for months
///     tools/pictures screen SmithPanel tap:640,360 2 +pad:A 1
///                                                    after some input (see InputScript.h), or after some seconds
///     tools/pictures screen answers/CmdGetSeasonAnswerDesc.json BattlePassPanel
///                                                    with this answer to each request for the season. Messages that
///                                                    aren't answers are sent immediately

#include "base/File.h"
#include "base/RecordJson.h"
#include "base/Text.h"
#include "engine/device/Device.h"
#include "engine/render/DrawingTest.h"
#include "engine/routine/MainThread.h"
#include "logging/Debug.h"
#include "pictures/InputScript.h"
#include "protocol/core/MultiplayerCommands.h"
#include "screens/BoardArguments.h"
#include "screens/FilledVillageTest.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXVK.h"
#include "ui/boards/UIMessageBoard.h"

#include <iostream>

namespace {

std::optional<engine::SystemLanguage> LanguageOf(std::string_view argument) {
    for (const auto language : base::EnumValues<engine::SystemLanguage>())
        if (base::EqualsIgnoreCase(base::EnumText(language), argument)) return language;
    return {};
}

class ScreenPictures final : public FilledVillageTest {
public:
    ScreenPictures() { // some screens have buttons for these
        BXFacebook::InitInstance();
        BXVK::InitInstance();
        Debug::EventLog += [](const std::string& text, const base::Object*, engine::LogType type) {
            if (type == engine::LogType::Error || type == engine::LogType::Exception) std::cerr << text << '\n';
        }; // for example a mistake in a template that the screen depends on
    }
    void HandleArgument(const std::string& argument) {
        if (argument.ends_with(".json")) return AddAnswer(argument);
        if (argument == "gamepad") return void(UseGamepad(true));
        if (argument == "veteran") return MakeVeteran();
        if (LanguageOf(argument)) return; // main has set it before the start
        if (argument.starts_with("tap:")) {
            PerformMove("+finger:" + argument.substr(4));
            PerformMove("-finger:" + argument.substr(4));
            return Write(argument);
        }
        if (InputScript::IsInput(argument) && FindTemplate(argument).empty() && !FindBoard(argument))
            return PerformMoves(argument);
        if (std::isdigit(argument[0])) {
            Wait(std::stof(argument));
            return Write(argument);
        }
        m_name = argument;
        if (Boards().CurrentMessage()) Hide();
        if (const auto type = FindBoard(argument))
            UIMessageBoard::Instance().ShowMessage(
                *type, {.Args = BoardArguments::GetArguments(*ZR_Client::UI::BoardType::Find(*type), PlayerSession())});
        else if (const std::string path = FindTemplate(argument); !path.empty())
            Open(path);
        else
            throw base::ArgumentException("There is no screen or board '" + argument + "'.");
        Wait(1);
        Write("");
    }

private:
    void TestBody() override {}

    // ---- Screens

    static std::optional<UIMessageBoardType> FindBoard(const std::string& name) {
        for (const UIMessageBoardType type : base::EnumValues<UIMessageBoardType>())
            if (base::EnumText(type) == name) return type;
        return {};
    }
    static std::string FindTemplate(const std::string& name) {
        for (const std::string& path : engine::Resources::PathsIn("templates"))
            if (base::EqualsIgnoreCase(path.substr(path.rfind('/') + 1), name) && FindTemplatePanel(path)) return path;
        return "";
    }
    void Write(const std::string& step) const {
        std::string name = "build/pictures/screen_" + m_name + (step.empty() ? "" : "_" + step) + ".png";
        std::ranges::replace(name, ':', '_');
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(), name);
        std::cout << name << '\n';
    }

    // ---- Input and time

    /// Only draws the last frames, since drawing takes most of the time.
    void Wait(float seconds) {
        for (; seconds > 0; seconds -= 0.02f) {
            // Posted to run within the frame, because each frame turns drawing on when it starts.
            if (seconds > 0.05f) engine::MainThread::Post([] { engine::Drawing::Current().SetHidden(true); });
            if (Screen) Screen->Tick();
            Environment->Clock.Advance(base::TimeSpan::FromMilliseconds(20));
            // One frame, with time for other threads.
            StepUntil([hasStepped = false]() mutable { return std::exchange(hasStepped, true); });
            SendAnswers();
        }
    }
    void PerformMoves(const std::string& moves) {
        for (const std::string& part : InputScript::SplitPress(moves)) PerformMove(part);
        Write(moves);
    }
    void PerformMove(const std::string& part) {
        InputScript::Perform(part);
        Wait(0.1f);
    }

    // ---- The host

    void AddAnswer(const std::string& file) {
        const std::string name = std::filesystem::path(file).stem();
        const auto& all = ZR_MultiplayerCore::MultiplayerCommands::All();
        const auto info = std::ranges::find(all, name, &ZR_MultiplayerCore::CommandInfo::Name);
        if (info == all.end()) throw base::ArgumentException("There is no message " + name + ".");
        const auto send = [this, id = info->TypeId, text = base::ReadTextFile(file)] {
            const auto message = BX::Network::NetMessageModule::RentNetMessage(
                *BX::Network::NetMessageModule::MayGetNetMessageTypeInfo(id));
            base::Populate(message->AsRecord(), text, {});
            Host->SendToClient(message);
        };
        constexpr std::string_view End = "AnswerDesc";
        if (name.ends_with(End))
            m_answers[name.substr(0, name.size() - End.size()) + "Desc"] = send;
        else
            send();
    }
    void SendAnswers() {
        for (const std::string& message : Host->PopMessages()) {
            const auto answer = m_answers.find(message.substr(0, message.find(' ')));
            if (answer != m_answers.end())
                answer->second();
            else if (!AnswerRequest(message))
                std::cout << "The host received " << message << '\n';
        }
    }

    std::string m_name;
    std::map<std::string, std::function<void()>> m_answers; // by request
};

}

int main(int count, char** arguments) {
    testing::InitGoogleTest();
    int first = 1;
    const bool hasSize = count > 1 && std::isdigit(arguments[1][0]) &&
                         std::string_view(arguments[1]).find('x') != std::string_view::npos;
    ::setenv("TESTS_DRAW", hasSize ? arguments[first++] : "1280x720", 1);
    for (int i = first; i < count; ++i) // the language must be set before the start
        if (const auto language = LanguageOf(arguments[i])) engine::Device::Current().Facts.Language = *language;
    ScreenPictures pictures;
    try {
        for (int i = first; i < count; ++i) pictures.HandleArgument(arguments[i]);
    } catch (...) {
        std::cerr << base::ErrorMessage(std::current_exception()) << '\n';
        std::_Exit(1);
    }
    std::cout.flush();
    std::_Exit(0); // without shutting down the village
}
