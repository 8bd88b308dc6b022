/*
 * Gathers facts about a Linux device from system files and calls, and answers queries about its
 * current memory, storage and network. The facts are read once, when the device is constructed,
 * while each query reads the present state again. Device::Current creates this device at its first
 * call and returns it unless SetCurrent has stored a replacement.
 */
#include "engine/device/Device.h"

#include "base/Hex.h"
#include "base/Text.h"
#include "engine/device/Folders.h"

#include <fstream>
#include <limits>

#include <SDL.h>
#include <malloc.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace engine {

namespace {
using std::filesystem::path;

// ---- System information from text files, mostly with lines of "name: value" or "name=value"

std::vector<std::string> LinesOf(const path& file) {
    std::ifstream stream(file);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
}

std::string FirstLineOf(const path& file) {
    const std::vector<std::string> lines = LinesOf(file);
    return lines.empty() ? "" : std::string(base::Trim(lines[0].c_str())); // some files end with a zero byte
}

// Splits each line at its first ':' or '=' and trims both sides, so "MemTotal:   16384 kB" gives
// "16384 kB" for MemTotal. The first match wins, which matters in /proc/cpuinfo, where the names
// repeat for each processor. A missing file or name gives an empty text.
std::string ValueIn(const path& file, std::string_view name) {
    for (const std::string& line : LinesOf(file)) {
        const size_t end = line.find_first_of(":=");
        if (end == line.npos || base::Trim(std::string_view(line).substr(0, end)) != name) continue;
        const std::string_view value = base::Trim(std::string_view(line).substr(end + 1));
        // A quoted "Debian" has 8 characters, so substr(1, 6) leaves the 6 between the quotes.
        return std::string(value.starts_with('"') ? value.substr(1, value.size() - 2) : value);
    }
    return "";
}

/// The leading number, or 0.
int64_t NumberIn(const std::string& text) { return std::strtoll(text.c_str(), nullptr, 10); }

// The conversion stops at the unit: "16384 kB" gives 16384. A missing entry gives 0.
int64_t MemoryKb(std::string_view name) { return NumberIn(ValueIn("/proc/meminfo", name)); }

// ---- Device facts

std::string SystemText() {
    utsname kernel{};
    uname(&kernel);
    const std::string distribution = ValueIn("/etc/os-release", "PRETTY_NAME");
    return distribution + (distribution.empty() ? "" : ", ") + kernel.sysname + " " + kernel.release;
}

// PCs describe themselves in the DMI tables, while many ARM boards only have a device tree.
std::string ModelText() {
    const std::string model = FirstLineOf("/sys/class/dmi/id/product_name");
    return model.empty() ? FirstLineOf("/proc/device-tree/model") : model;
}

std::string HostName() {
    char name[256] = "";
    // The array is zeroed and its last byte is withheld from the call, so even a truncated name
    // ends with a zero.
    gethostname(name, sizeof name - 1);
    return name;
}

/// Programs shouldn't expose the machine ID, so this derives another ID from it.
std::string MakeUniqueId() {
    std::string machine = FirstLineOf("/etc/machine-id");
    if (machine.empty()) machine = FirstLineOf("/var/lib/dbus/machine-id"); // of systems without systemd
    // Going on without a machine ID would give all such devices the same derived one.
    if (machine.empty()) return "";
    const base::ByteView purpose = base::AsBytes("rimehold");
    base::Bytes digest(EVP_MAX_MD_SIZE);
    // The machine ID is the key and the fixed text is the message, so the result is the same at
    // each start but doesn't reveal the ID.
    HMAC(EVP_sha256(), machine.data(), int(machine.size()), purpose.data(), purpose.size(), digest.data(), nullptr);
    // SHA-256 fills 32 bytes of the larger buffer. The first 16 are kept, which makes 32 hex
    // digits.
    digest.resize(16);
    return base::ToHex(digest);
}

int32_t MaxMhz(int32_t processorCount) {
    int64_t highestKhz = 0;
    for (int32_t i = 0; i < processorCount; ++i) {
        const std::string processor = "/sys/devices/system/cpu/cpu" + std::to_string(i);
        // Cores can differ in speed, so the highest maximum counts. A processor without this file
        // contributes 0.
        highestKhz = std::max(highestKhz, NumberIn(FirstLineOf(processor + "/cpufreq/cpuinfo_max_freq")));
    }
    // 3600000 kHz gives 3600. If no maximum was found, this falls back to the clock that
    // /proc/cpuinfo lists for the first processor.
    return int32_t(highestKhz ? highestKhz / 1000 : NumberIn(ValueIn("/proc/cpuinfo", "cpu MHz")));
}

std::string LocaleName() {
    // This is the order of precedence for message languages in POSIX. A variable that is set but
    // empty counts as unset.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* locale = std::getenv(name); locale && *locale) return locale;
    return "";
}

DeviceFacts ReadFacts() {
    DeviceFacts facts{.Platform = "Linux",
                      .System = SystemText(),
                      .Model = ModelText(),
                      .Manufacturer = FirstLineOf("/sys/class/dmi/id/sys_vendor"),
                      .Name = HostName(),
                      .UniqueId = MakeUniqueId(),
                      .Language = LanguageOf(LocaleName()),
                      .Processor = ValueIn("/proc/cpuinfo", "model name"),
                      .ProcessorCount = int32_t(std::thread::hardware_concurrency()),
                      .MemoryMb = int32_t(MemoryKb("MemTotal") / 1024),
                      .ApplicationVersion = RIMEHOLD_VERSION};
    // Needs the processor count from above. If that is 0 because it is unknown, MaxMhz skips its
    // loop and uses /proc/cpuinfo.
    facts.ProcessorMhz = MaxMhz(facts.ProcessorCount);
    return facts;
}

// ---- Network

/// The interfaces that have a default route.
std::set<std::string> OpenInterfaces() {
    std::set<std::string> interfaces;
    for (const std::string& line : LinesOf("/proc/net/route")) { // name, destination, ...
        const auto columns = base::Split(line, "\t");
        if (columns.size() > 1 && columns[1] == "00000000") interfaces.emplace(columns[0]);
    }
    // An IPv6 default route has 32 zero digits and prefix length 00. The interface name follows
    // the last space.
    for (const std::string& line : LinesOf("/proc/net/ipv6_route")) // destination, prefix length, ..., name
        if (line.starts_with(std::string(32, '0') + " 00 ")) interfaces.insert(line.substr(line.rfind(' ') + 1));
    // The kernel can list an unreachable default route on the loopback interface, which doesn't
    // mean that there is a network.
    interfaces.erase("lo");
    return interfaces;
}

/// True for the interfaces of mobile networks.
bool IsCarrier(const std::string& interface) { return interface.starts_with("ww") || interface.starts_with("ppp"); }

class ThisDevice final : public Device {
public:
    ThisDevice() { Facts = ReadFacts(); }

    // MemAvailable includes caches that the kernel can reclaim, unlike MemFree.
    int64_t FreeMemory() const override { return MemoryKb("MemAvailable") * 1024; }
    int64_t UsedMemory() const override {
        int64_t all = 0, resident = 0, shared = 0; // in pages
        std::ifstream("/proc/self/statm") >> all >> resident >> shared;
        // With pages of 4096 bytes, 5000 resident and 2000 shared pages give 3000 * 4096 =
        // 12288000 bytes.
        return (resident - shared) * getpagesize();
    }
    void ReleaseFreeMemory() override { malloc_trim(0); }
    int64_t FreeStorage() const override {
        std::error_code error;
        const auto space = std::filesystem::space(Folders::PersistentData, error);
        return error ? std::numeric_limits<int64_t>::max() : int64_t(space.available); // unknown: allow saving
    }
    NetworkKind Network() const override {
        const std::set<std::string> interfaces = OpenInterfaces();
        // Has to come before all_of, which is true for an empty set and would report Carrier.
        if (interfaces.empty()) return NetworkKind::None;
        // One other interface is enough for LocalNetwork, such as eth0 beside wwan0.
        return std::ranges::all_of(interfaces, IsCarrier) ? NetworkKind::Carrier : NetworkKind::LocalNetwork;
    }
    bool RequestPermission(std::string_view) override { return true; }
    void Vibrate() override {
        if (!m_motor && SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0) {
            m_motor = SDL_HapticOpen(0);
            SDL_HapticRumbleInit(m_motor);
        }
        constexpr float Strength = 1;
        constexpr uint32_t Milliseconds = 500;
        SDL_HapticRumblePlay(m_motor, Strength, Milliseconds);
    }

private:
    SDL_Haptic* m_motor = nullptr; // in the device itself or in a gamepad
};

// Null selects the real device. The pointer doesn't own the replacement.
std::atomic<Device*> s_replacement = nullptr;

struct LanguageCode {
    std::string_view Code;
    SystemLanguage Language;
};
using enum SystemLanguage;
// A code with a region is only listed where the region changes the result. LanguageOf compares
// whole codes, so "zh" doesn't hide "zh_TW".
constexpr LanguageCode LanguageCodes[] = {
    {"zh_TW", ChineseTraditional},
    {"zh_HK", ChineseTraditional},
    {"zh", ChineseSimplified},
    {"ar", Arabic},
    {"cs", Czech},
    {"nl", Dutch},
    {"en", English},
    {"fi", Finnish},
    {"fr", French},
    {"de", German},
    {"hu", Hungarian},
    {"id", Indonesian},
    {"it", Italian},
    {"ja", Japanese},
    {"ko", Korean},
    {"nb", Norwegian},
    {"nn", Norwegian},
    {"no", Norwegian},
    {"pl", Polish},
    {"pt", Portuguese},
    {"ro", Romanian},
    {"ru", Russian},
    {"es", Spanish},
    {"sv", Swedish},
    {"th", Thai},
    {"tr", Turkish},
    {"uk", Ukrainian},
    {"vi", Vietnamese},
};
}

Device& Device::Current() {
    static Device& thisDevice = *new ThisDevice; // never destroyed: logging uses it until the program exits
    Device* const replacement = s_replacement.load(std::memory_order_acquire);
    return replacement ? *replacement : thisDevice;
}

// The release store pairs with the acquire load in Current, so a thread that gets the new pointer
// also sees the object as it was set up before this call.
void Device::SetCurrent(Device* device) noexcept { s_replacement.store(device, std::memory_order_release); }

SystemLanguage LanguageOf(std::string_view locale) {
    const std::string_view withRegion = locale.substr(0, locale.find_first_of(".@"));
    // Tries the code with its region first, then without: "zh_TW.UTF-8" matches "zh_TW" at once,
    // while "de_AT.UTF-8" fails as "de_AT" and then matches "de". Names that match neither way,
    // such as "C", give Unknown.
    for (const std::string_view code : {withRegion, withRegion.substr(0, withRegion.find('_'))})
        for (const LanguageCode& entry : LanguageCodes)
            if (entry.Code == code) return entry.Language;
    return Unknown;
}

}
