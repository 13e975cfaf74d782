#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// A length of time in units of 100 ns.
struct TimeSpan {
    std::int64_t Ticks = 0;

    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromMinutes(double minutes) { return FromSeconds(minutes * 60); }
    static TimeSpan FromHours(double hours) { return FromSeconds(hours * 3600); }
    static TimeSpan FromDays(double days) { return FromSeconds(days * 86400); }

    double TotalSeconds() const { return static_cast<double>(Ticks) / TicksPerSecond; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalDays() const { return TotalSeconds() / 86400; }
    // The parts of the clock face, each with the sign of the whole.
    int Days() const { return static_cast<int>(Ticks / TicksPerSecond / 86400); }
    int Hours() const { return static_cast<int>(Ticks / TicksPerSecond / 3600 % 24); }
    int Minutes() const { return static_cast<int>(Ticks / TicksPerSecond / 60 % 60); }
    int Seconds() const { return static_cast<int>(Ticks / TicksPerSecond % 60); }

    TimeSpan operator+(TimeSpan o) const { return {Ticks + o.Ticks}; }
    TimeSpan operator-(TimeSpan o) const { return {Ticks - o.Ticks}; }
    auto operator<=>(const TimeSpan&) const = default;
};

// An instant on the calendar, and whether it is meant as UTC, local time or neither. The default, the year 1, means "never".
// Comparing and subtracting look at the count of ticks alone.
class DateTime {
public:
    enum class Kind : std::uint8_t { Unspecified, Utc, Local };

    constexpr DateTime() = default;
    constexpr explicit DateTime(std::int64_t ticks, Kind kind = Kind::Unspecified) : _ticks(ticks), _kind(kind) {}
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Kind kind = Kind::Unspecified);

    static DateTime Now();  // local
    static DateTime UtcNow();
    static DateTime Today();  // this day's local midnight
    static DateTime FromUnixMilliseconds(std::int64_t milliseconds);
    std::int64_t UnixMilliseconds() const;  // an unspecified one counts as local
    DateTime ToLocal() const;
    DateTime ToUtc() const;

    std::int64_t Ticks() const { return _ticks; }
    Kind GetKind() const { return _kind; }
    DateTime Date() const { return DateTime(_ticks - _ticks % (86400 * TimeSpan::TicksPerSecond), _kind); }
    int Year() const { return Calendar().Year; }
    int Month() const { return Calendar().Month; }
    int Day() const { return Calendar().Day; }
    int DayOfWeek() const;  // Sunday is 0
    int Hour() const { return static_cast<int>(_ticks / TimeSpan::TicksPerSecond / 3600 % 24); }
    int Minute() const { return static_cast<int>(_ticks / TimeSpan::TicksPerSecond / 60 % 60); }
    int Second() const { return static_cast<int>(_ticks / TimeSpan::TicksPerSecond % 60); }

    DateTime AddDays(double days) const { return *this + TimeSpan::FromDays(days); }
    DateTime AddYears(int years) const;  // 29 February becomes the 28th where there is none
    DateTime operator+(TimeSpan span) const;
    DateTime operator-(TimeSpan span) const { return *this + TimeSpan{-span.Ticks}; }
    TimeSpan operator-(const DateTime& other) const { return {_ticks - other._ticks}; }
    std::strong_ordering operator<=>(const DateTime& other) const { return _ticks <=> other._ticks; }
    bool operator==(const DateTime& other) const { return _ticks == other._ticks; }

    // ISO 8601: 2024-01-05T12:34:56.5Z; a local one carries its offset, an unspecified one nothing.
    std::string ToIso() const;
    static std::optional<DateTime> ParseIso(std::string_view text);

private:
    struct CalendarDay {
        int Year, Month, Day;
    };
    CalendarDay Calendar() const;

    std::int64_t _ticks = 0;
    Kind _kind = Kind::Unspecified;
};

}
