/*
 * Computes dates as a count of ticks since the first day of the year 1, ten thousand to the
 * millisecond, and reads and writes them as ISO text. Each value also carries a kind, UTC, local
 * or neither, which decides how it converts and which suffix it gets. Clock supplies the present
 * time and the local offset, so both follow whichever clock is current. Results stay between tick
 * 0 and the end of the year 9999: conversions between kinds clamp to that range, other arithmetic
 * throws.
 */
#include "engine/object/DateTime.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

#include <charconv>
#include <chrono>
#include <cmath>

namespace Engine {

namespace {
constexpr std::int64_t SecondTicks = TimeSpan::TicksPerSecond, DayTicks = 86400 * SecondTicks;
// 719,162 days from the first day of the year 1 to 1 January 1970, in ticks.
constexpr std::int64_t UnixEpoch = 621'355'968'000'000'000;
constexpr std::int64_t LastTick = 3'155'378'975'999'999'999;  // the end of the year 9999
constexpr std::chrono::sys_days FirstDay{std::chrono::year(1) / 1 / 1};

std::int64_t OffsetAtLocal(std::int64_t localTicks) {
    // The offset depends on the instant: guess it, then ask again at the instant that follows.
    const Clock& clock = Clock::Current();
    // Say the offset goes from +1 to +2 hours at 01:00 UTC. For 01:30 local the guess reads the
    // offset at 01:30 UTC and gets +2; the second question, at 23:30 UTC the day before, gets the
    // right +1.
    const std::int64_t guess = clock.LocalOffsetTicks(localTicks);
    return clock.LocalOffsetTicks(localTicks - guess);
}
}

TimeSpan TimeSpan::FromSeconds(double seconds) {
    const double ticks = std::round(seconds * static_cast<double>(TicksPerSecond));
    // Written as a negation so that NaN, which fails every comparison, is refused too. The limit
    // lies just below the largest 64-bit integer, so the cast can't overflow.
    if (!(std::abs(ticks) < 9.2e18)) throw OutOfRangeError("seconds", std::to_string(seconds));
    return {static_cast<std::int64_t>(ticks)};
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Kind kind) : _kind(kind) {
    const auto date = std::chrono::year(year) / month / day;
    // ok() knows the length of each month, so 30 February is refused, and 29 February outside leap
    // years. A leap second, 60, is refused as well.
    if (!date.ok() || year < 1 || year > 9999 || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        throw OutOfRangeError("date", std::to_string(year) + "-" + std::to_string(month) + "-" + std::to_string(day));
    _ticks = (std::chrono::sys_days(date) - FirstDay).count() * DayTicks + ((hour * 60LL + minute) * 60 + second) * SecondTicks;
}

DateTime DateTime::UtcNow() { return DateTime(Clock::Current().UtcTicks(), Kind::Utc); }
DateTime DateTime::Now() { return UtcNow().ToLocal(); }
DateTime DateTime::Today() { return Now().Date(); }
DateTime DateTime::FromUnixMilliseconds(std::int64_t milliseconds) {
    // Checked in milliseconds, before the multiplication below could overflow.
    if (milliseconds < -UnixEpoch / 10'000 || milliseconds > (LastTick - UnixEpoch) / 10'000)
        throw OutOfRangeError("milliseconds", milliseconds);
    return DateTime(UnixEpoch + milliseconds * 10'000, Kind::Utc);
}
std::int64_t DateTime::UnixMilliseconds() const { return (ToUtc()._ticks - UnixEpoch) / 10'000; }

DateTime DateTime::ToLocal() const {
    // A value of neither kind is taken for UTC here, but for local time in ToUtc.
    if (_kind == Kind::Local) return *this;
    return DateTime(std::clamp(_ticks + Clock::Current().LocalOffsetTicks(_ticks), std::int64_t{0}, LastTick), Kind::Local);
}
DateTime DateTime::ToUtc() const {
    if (_kind == Kind::Utc) return *this;
    return DateTime(std::clamp(_ticks - OffsetAtLocal(_ticks), std::int64_t{0}, LastTick), Kind::Utc);
}

DateTime::CalendarDay DateTime::Calendar() const {
    const std::chrono::year_month_day date(FirstDay + std::chrono::days(_ticks / DayTicks));
    return {static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
        static_cast<int>(static_cast<unsigned>(date.day()))};
}

// The first day of the year 1 was a Monday and gives 1, so Sunday is 0 and Saturday 6.
int DateTime::DayOfWeek() const { return static_cast<int>((_ticks / DayTicks + 1) % 7); }

DateTime DateTime::AddYears(int years) const {
    const CalendarDay day = Calendar();
    const int year = day.Year + years;
    // The day is cut to the month's length: 29 February 2024 plus one year is 28 February 2025.
    // The time of day is added back from the ticks, and the constructor refuses years outside 1 to
    // 9999.
    const int last = static_cast<int>(static_cast<unsigned>((std::chrono::year(year) / day.Month / std::chrono::last).day()));
    return DateTime(DateTime(year, day.Month, std::min(day.Day, last))._ticks + _ticks % DayTicks, _kind);
}

DateTime DateTime::operator+(TimeSpan span) const {
    std::int64_t ticks;
    if (__builtin_add_overflow(_ticks, span.Ticks, &ticks) || ticks < 0 || ticks > LastTick) throw OutOfRangeError("span", span.Ticks);
    return DateTime(ticks, _kind);
}

std::string DateTime::ToIso() const {
    const CalendarDay day = Calendar();
    char text[48];
    int length =
        std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d", day.Year, day.Month, day.Day, Hour(), Minute(), this->Second());
    // A quarter of a second is 2,500,000 ticks, written as ".2500000" and cut to ".25". Since the
    // fraction isn't zero, the cutting stops at a digit before it reaches the point.
    if (const std::int64_t fraction = _ticks % SecondTicks) {
        length += std::snprintf(text + length, sizeof text - static_cast<std::size_t>(length), ".%07lld", static_cast<long long>(fraction));
        while (text[length - 1] == '0') --length;
    }
    std::string result(text, static_cast<std::size_t>(length));
    // A value of neither kind gets no suffix, and ParseIso reads it back the same way.
    if (_kind == Kind::Utc) result += 'Z';
    if (_kind == Kind::Local) {
        const std::int64_t minutes = OffsetAtLocal(_ticks) / SecondTicks / 60;
        // The sign is written apart from the hours, because an offset of -30 minutes has 0 hours
        // and would lose it. 330 minutes become "+05:30".
        std::snprintf(text, sizeof text, "%c%02d:%02d", minutes < 0 ? '-' : '+', static_cast<int>(std::abs(minutes) / 60),
            static_cast<int>(std::abs(minutes) % 60));
        result += text;
    }
    return result;
}

std::optional<DateTime> DateTime::ParseIso(std::string_view text) {
    // Reads exactly this many characters as a number. Text that is too short or holds anything
    // else gives -1, which the range checks below refuse.
    const auto number = [&](std::size_t at, std::size_t length) -> int {
        int value = -1;
        if (at + length > text.size()) return -1;
        const auto [end, error] = std::from_chars(text.data() + at, text.data() + at + length, value);
        return error == std::errc() && end == text.data() + at + length ? value : -1;
    };
    const auto is = [&](std::size_t at, char c) { return at < text.size() && text[at] == c; };
    const int year = number(0, 4), month = number(5, 2), day = number(8, 2);
    if (!is(4, '-') || !is(7, '-') || year < 1 || !(std::chrono::year(year) / month / day).ok()) return std::nullopt;
    DateTime result(year, month, day);
    // A date alone is complete and means midnight.
    if (text.size() == 10) return result;
    const int hour = number(11, 2), minute = number(14, 2), second = number(17, 2);
    if ((!is(10, 'T') && !is(10, ' ')) || !is(13, ':') || !is(16, ':') || hour < 0 || hour > 23 || minute < 0 || minute > 59 ||
        second < 0 || second > 59)
        return std::nullopt;
    result._ticks += ((hour * 60LL + minute) * 60 + second) * SecondTicks;
    std::size_t at = 19;
    if (is(at, '.')) {
        // Each digit counts a tenth of the one before: ".25" adds 2 x 1,000,000 and 5 x 100,000
        // ticks. From the eighth digit on the unit is 0, so further digits are accepted but add
        // nothing.
        std::int64_t unit = SecondTicks;
        for (++at; at < text.size() && std::isdigit(static_cast<unsigned char>(text[at])); ++at)
            result._ticks += (unit /= 10) * (text[at] - '0');
    }
    if (at == text.size()) return result;
    if (text.substr(at) == "Z") return DateTime(result._ticks, Kind::Utc);
    const int offsetHours = number(at + 1, 2), offsetMinutes = number(at + 4, 2);
    if ((!is(at, '+') && !is(at, '-')) || !is(at + 3, ':') || offsetHours < 0 || offsetMinutes < 0 || text.size() != at + 6)
        return std::nullopt;
    // Local time is ahead of UTC by the offset, so it is subtracted: 12:00+02:00 is 10:00 UTC. The
    // result is then converted to this device's local time, and the offset in the text isn't kept.
    const std::int64_t offset = (offsetHours * 60LL + offsetMinutes) * 60 * SecondTicks * (text[at] == '-' ? -1 : 1);
    // In the first or the last hours that there are, the offset leads past them.
    return DateTime(std::clamp(result._ticks - offset, std::int64_t{0}, LastTick), Kind::Utc).ToLocal();
}

std::string TextForm<DateTime>::ToText(const DateTime& value) { return value.ToIso(); }
DateTime TextForm<DateTime>::FromText(std::string_view text) {
    const auto value = DateTime::ParseIso(text);
    if (!value) throw FormatError("\"" + std::string(text) + "\" is no date and time");
    return *value;
}
// Written in seconds whatever the length, so 5min comes back as 300s.
std::string TextForm<TimeSpan>::ToText(const TimeSpan& value) { return Engine::ToText(value.TotalSeconds()) + "s"; }
TimeSpan TextForm<TimeSpan>::FromText(std::string_view text) {
    double seconds = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
    const std::string_view unit(end, static_cast<std::size_t>(text.data() + text.size() - end));
    // The unit has to follow the number directly, and none means seconds. Factor 0 marks an
    // unknown unit: "2h" gives 2 x 3600, while "2 h" is refused because of the blank.
    const double factor = unit.empty() || unit == "s" ? 1 : unit == "min" ? 60 : unit == "h" ? 3600 : unit == "d" ? 86400 : 0;
    if (error != std::errc() || factor == 0)
        throw FormatError("\"" + std::string(text) + "\" is no length of time, like 90s, 5min, 2h or 1d");
    return TimeSpan::FromSeconds(seconds * factor);
}

}
