#pragma once
#include <cstdint>
#include <string>

namespace Engine {

// Small settings by key, kept between runs in one file. An absent key gives the caller's default; a value of another type
// reads as 0 or empty. Setters don't write the file: Flush does, and so do a pause and every end of the process.
class Preferences {
public:
    static std::int32_t GetInt(const std::string& key, std::int32_t otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static std::string GetText(const std::string& key, const std::string& otherwise = "");
    static void SetInt(const std::string& key, std::int32_t value);
    static void SetFloat(const std::string& key, float value);
    static void SetText(const std::string& key, const std::string& value);
    static bool Has(const std::string& key);
    static void Delete(const std::string& key);
    static void DeleteAll();
    static void Flush();

    static void Install();  // reads the file; a damaged one counts as empty and is reported
};

}
