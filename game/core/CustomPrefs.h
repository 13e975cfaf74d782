#pragma once
#include <string>

namespace Util {

// Settings that outlive the run. Every setter also tells whoever listens, even when the value stays the same. Nothing is on
// disk before Save, a pause, or the end of the game. Where it finds no room on the disk they hold all the same, and the next time tries again.
class CustomPrefs {
public:
    static void SetInt(const std::string& key, int value);
    static int GetInt(const std::string& key, int defaultValue = 0);
    static void SetFloat(const std::string& key, float value);
    static float GetFloat(const std::string& key, float defaultValue = 0);
    static void SetString(const std::string& key, const std::string& value);
    static std::string GetString(const std::string& key, const std::string& defaultValue = "");
    static void SetBool(const std::string& key, bool value);
    static bool GetBool(const std::string& key, bool defaultValue = false);
    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static void DeleteAll();
    static void Save();
};

}
