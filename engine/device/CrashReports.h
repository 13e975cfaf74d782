#pragma once
#include <fstream>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

// The service that collects what went wrong on players' phones. Reports come from any thread.
class CrashReports {
public:
    virtual ~CrashReports() = default;
    virtual void Breadcrumb(const std::string& text) = 0;
    virtual void NonFatal(const std::string& error) = 0;
    virtual void SetKey(const std::string& key, const std::string& value) = 0;
    virtual void SetUser(const std::string& id) = 0;

    static CrashReports& Get();
    static void Set(std::shared_ptr<CrashReports> service);  // none: the local stand-in
};

// Stands in for the service: keeps the latest reports in exact words, and writes all to "crash-reports.log" in the data folder.
class LocalCrashReports final : public CrashReports {
public:
    void Breadcrumb(const std::string& text) override;
    void NonFatal(const std::string& error) override;
    void SetKey(const std::string& key, const std::string& value) override;
    void SetUser(const std::string& id) override;

    std::vector<std::string> Breadcrumbs() const;
    std::vector<std::string> Errors() const;
    std::string Key(const std::string& key) const;
    std::string User() const;

private:
    void Write(const std::string& line);

    mutable std::mutex _mutex;
    std::ofstream _file;
    std::string _folder;  // where that file lies
    std::vector<std::string> _breadcrumbs, _errors;
    std::vector<std::pair<std::string, std::string>> _keys;
    std::string _user;
};

}
