/*
 * Keeps the clocks and the time scale in variables that the functions of Time read and those of
 * Clocks move. BeginFrame turns one frame's seconds into real and scaled time and adds the scaled
 * part to a debt, which BeginPhysicsStep then pays off in whole steps. Requests to slow or stop
 * time lie in a list, whose smallest scale replaces the chosen speed while there is one. Only
 * realNow is atomic; the rest has no lock.
 */
#include "engine/time/time.h"

#include "engine/time/clocks.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <utility>
#include <vector>

namespace {

struct
{
    float delta = 0, realDelta = 0;
    uint64_t frame = 0;
    double scaled = 0, real = 0, physics = 0; // since the start, whatever the scene
    double sceneStart = 0;
    double owed = 0; // scaled time that has had no physics step yet
    bool inStep = false;
} now;
std::atomic<double> realNow = 0; // workers read it

struct ScaleRequest
{
    uint64_t id;
    float scale;
};
std::vector<ScaleRequest> requests;
// Neither SceneEnded nor Reset sets it back, so a Request that outlives its scene ends nothing
// that was made later.
uint64_t lastRequest = 0;
float speed = 1;

} // namespace

// ---- Reading

float Time::Delta()
{
    return now.inStep ? static_cast<float>(kPhysicsStep) : now.delta;
}

float Time::RealDelta()
{
    return now.realDelta;
}

uint64_t Time::FrameNumber()
{
    return now.frame;
}

double Time::SceneTime()
{
    return now.scaled - now.sceneStart;
}

double Time::RealNow()
{
    return realNow;
}

int64_t Time::UtcMilliseconds()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

// ---- Time scale

Time::Request Time::Slow(float scale)
{
    requests.push_back({++lastRequest, scale});
    return Request(lastRequest);
}

void Time::Request::End()
{
    if (const uint64_t ending = std::exchange(id, 0))
        std::erase_if(requests, [ending](const ScaleRequest& request) { return request.id == ending; });
}

Time::Request& Time::Request::operator=(Request&& other) noexcept
{
    std::swap(id, other.id);
    other.End();
    return *this;
}

void Time::SetSpeed(float newSpeed)
{
    speed = newSpeed;
}

float Time::Scale()
{
    return requests.empty() ? speed : std::ranges::min_element(requests, {}, &ScaleRequest::scale)->scale;
}

// ---- Moving

double Clocks::Now(Clock clock)
{
    switch (clock) {
    case Clock::Scaled:
        return now.scaled;
    case Clock::Real:
        return now.real;
    case Clock::Physics:
        return now.physics;
    case Clock::Frames:
        break;
    }
    return static_cast<double>(now.frame);
}

// A frame of 0.1 s at scale 0.5 moves scaled by 0.05 and owes three physics steps.
void Clocks::BeginFrame(double seconds)
{
    ++now.frame;
    realNow = realNow + seconds;
    now.realDelta = static_cast<float>(seconds);
    now.delta = now.realDelta * Time::Scale();
    now.real += now.realDelta;
    now.scaled += now.delta;
    now.owed += now.delta;
}

void Clocks::SetRealNow(double seconds)
{
    realNow = seconds;
}

// To be called until it answers false: that call also clears inStep, so that Delta gives the
// frame's length again. The debt may fall below zero by less than 1e-5, which the next frame makes
// up.
bool Clocks::BeginPhysicsStep()
{
    // The hair makes 60 frames of 1/60 s exactly 60 steps. What stops time within a step stops the ones after it, too.
    now.inStep = now.owed > Time::kPhysicsStep - 1e-5 && Time::Scale() > 0;
    if (now.inStep) {
        now.owed -= Time::kPhysicsStep;
        now.physics += Time::kPhysicsStep;
    }
    return now.inStep;
}

void Clocks::SceneEnded()
{
    requests.clear();
    speed = 1;
    now.sceneStart = now.scaled;
}

void Clocks::Reset()
{
    SceneEnded();
    now = {};
    realNow = 0;
}
