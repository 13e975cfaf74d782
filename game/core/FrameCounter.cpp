/*
 * Counts frames until just over a second of unscaled time has passed, then stores the count in a
 * ring of 60 slots and shows it beside the average.
 */
#include "game/core/FrameCounter.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/UiText.h"

#include <numeric>

REFLECT(FrameCounter, Engine::Component)
    FIELD(_label)
END

void FrameCounter::OnFrame() {
    ++_frames;
    _elapsedTime += Engine::Time::UnscaledDelta();
    if (_elapsedTime <= 1) return;
    _frameHistory[_frameHistoryIndex] = _frames;
    _frameHistoryIndex = (_frameHistoryIndex + 1) % _frameHistory.size();
    _frameHistoryCount = std::min(_frameHistoryCount + 1, _frameHistory.size());
    // Just the filled slots are averaged: after counts of 60, 58 and 62 that is 180 / 3 = 60.
    const auto end = _frameHistory.begin() + static_cast<std::ptrdiff_t>(_frameHistoryCount);
    const int average = std::accumulate(_frameHistory.begin(), end, 0) / static_cast<int>(_frameHistoryCount);
    if (_label) _label->SetText(Engine::Format("FPS: {0} ({1} avg)", _frames, average));
    _frames = 0;
    _elapsedTime = 0;
}
