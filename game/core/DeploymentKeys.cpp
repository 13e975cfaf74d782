/*
 * Reads the deployment's keys from a file in the data folder and can write a first one for a fresh
 * folder. Get parses and checks the file once for each path and keeps the result, and any missing
 * or malformed required entry raises an error. CreateMissing has to run before the first Get if a
 * fresh folder is to work.
 */
#include "game/core/DeploymentKeys.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/scene/ContentNode.h"
#include "engine/store/Files.h"
#include "game/core/save/SaveManager.h"

#include <random>

namespace Core {

static constexpr const char* FileName = "keys.yaml";
// Counted in bytes. The file holds two hexadecimal digits for each, so 32.
static constexpr std::size_t KeyLength = 16;

static std::string NewKey() {
    std::random_device device;
    std::string digits;
    for (std::size_t i = 0; i < KeyLength * 2; ++i) digits += "0123456789abcdef"[device() % 16];
    return digits;
}

// A missing entry and an empty one are treated alike: both raise an error that names the file and
// the entry.
static std::string ReadText(const Engine::ContentNode& file, const char* name) {
    const Engine::ContentNode* value = file.Find(name);
    if (!value || value->Text().empty())
        throw Engine::FormatError(Engine::Format("{0} has no \"{1}\"", Engine::Files::FullPath(FileName), name));
    return value->Text();
}

static std::string ReadKey(const Engine::ContentNode& file, const char* name) {
    const std::string digits = ReadText(file, name);
    // Length and digits are tested before the conversion, so stoi below gets exactly two
    // hexadecimal digits each time: "7f" becomes the byte 127. The result may contain zero bytes,
    // so it has to be used with its size, not as a C string.
    if (digits.size() != KeyLength * 2 || digits.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        throw Engine::FormatError(
            Engine::Format("\"{0}\" in {1} must have {2} hexadecimal digits", name, Engine::Files::FullPath(FileName), KeyLength * 2));
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2) bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

const DeploymentKeys& DeploymentKeys::Get() {
    static DeploymentKeys keys;
    static std::string readFrom;
    const std::string path = Engine::Files::FullPath(FileName);
    // The path is compared rather than a flag, so a change of the data folder leads to a new read.
    // References handed out earlier then show the new keys, as the object is the same.
    if (readFrom == path) return keys;
    if (!Engine::Files::Exists(FileName)) throw Engine::Error("the saves can't be read without their keys: " + path + " is missing");
    const Engine::ContentNode file = Engine::ParseContent(Engine::Files::ReadAll(FileName), path);
    const Engine::ContentNode* town = file.Find("Town");
    // The entries are read before anything is assigned, so an error in one leaves the former keys
    // whole. Town alone may be missing and is then empty.
    keys = {ReadKey(file, "Yek"), ReadKey(file, "Vi"), ReadText(file, "AttributionKey"), ReadText(file, "AppId"), town ? town->Text() : ""};
    // Set last: after an error the path still differs, and the next call reads the file again.
    readFrom = path;
    return keys;
}

void DeploymentKeys::CreateMissing() {
    // New keys would hide that the old ones are missing, and make the saves unreadable for good.
    if (Engine::Files::Exists(FileName) || SaveManager::GetUsedLocalSaveSlotsCount() > 0) return;
    // AttributionKey and AppId get random digits as well, because Get refuses a file without them.
    // Town is left out, which Get allows.
    Engine::Files::WriteSafely(FileName,
        Engine::Format("# Without these keys the saves beside them can't be read any more.\n"
                       "Yek: {0}\nVi: {1}\nAttributionKey: {2}\nAppId: {3}\n",
            NewKey(), NewKey(), NewKey(), NewKey()));
}

}
