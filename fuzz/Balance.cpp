#include "base/Errors.h"
#include "base/File.h"
#include "game/balance/TestBalance.h"

// The first byte chooses a balance file. Every three bytes after that change one byte of the file.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const auto files = [] {
        std::vector<std::pair<std::string, std::string>> found;
        for (const auto& file : std::filesystem::directory_iterator("content/balance"))
            found.emplace_back(file.path().stem(), base::ReadTextFile(file.path()));
        std::ranges::sort(found);
        return found;
    }();
    if (size == 0) return 0;
    auto [name, text] = files[data[0] % files.size()];
    for (size_t i = 1; i + 3 <= size; i += 3) text[(data[i] | data[i + 1] << 8) % text.size()] = data[i + 2];
    try {
        static ZR_Core::Managers::TestBalance balance;
        balance.Load({{name, text}});
    } catch (const base::Exception&) {
    }
    return 0;
}
