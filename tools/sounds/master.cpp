/*
 * Finishes a rendered mix in place: adds echo, scales it to a target loudness and fades its end.
 * The echo comes from delay lines that feed each other, with the basses filtered out beforehand;
 * the same kind of filter weighs the signal when its loudness is measured. Filters and delays
 * carry state from sample to sample, so each channel needs its own filter and samples must pass in
 * order. Both channels must be equally long.
 */
#include "master.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace sounds {
namespace {

constexpr double Pi = std::numbers::pi;
constexpr double Ceiling = 0.69;  // -3.2 dB

/// Keeps what changes faster than its corner frequency.
class HighPass {
  public:
    explicit HighPass(double frequency) : _keep(std::exp(-2 * Pi * frequency / SampleRate)) {}
    double operator()(double in) {
        _low = in + (_low - in) * _keep;
        return in - _low;
    }

  private:
    double _keep, _low = 0;
};

/// Eight delays that feed each other. Their lengths share no factor, so no pitch of its own is heard.
class Room {
  public:
    Room() {
        for (size_t i = 0; i < Lines; ++i) _lines[i].resize(Lengths[i]);
    }

    std::array<float, 2> operator()(float left, float right) {
        std::array<float, Lines> out;
        float sum = 0;
        for (size_t i = 0; i < Lines; ++i) {
            // This slot was written Lengths[i] samples ago and is overwritten below, once all
            // lines have been read for the sum.
            float heard = _lines[i][_place % Lengths[i]];
            _soft[i] += (heard - _soft[i]) * Softness;
            out[i] = _soft[i] * _keep[i];
            sum += out[i];
        }
        for (size_t i = 0; i < Lines; ++i)
            _lines[i][_place % Lengths[i]] = (i % 2 ? right : left) + out[i] - sum * 2 / Lines;
        ++_place;
        return {out[0] + out[2] - out[4] + out[6], out[1] + out[3] - out[5] + out[7]};
    }

  private:
    static constexpr size_t Lines = 8;
    static constexpr std::array<size_t, Lines> Lengths{1123, 1277, 1433, 1601, 1759, 1931, 2111, 2293};
    static constexpr float Softness = 0.45f;  // walls swallow high tones first
    static constexpr double FadeSeconds = 1.1;

    static std::array<float, Lines> Keep() {
        std::array<float, Lines> keep;
        // 0.001 is -60 dB. Longer lines go round less often and so lose more each time: 1123
        // samples keep about 0.85, 2293 about 0.72.
        for (size_t i = 0; i < Lines; ++i)
            keep[i] = float(std::pow(0.001, double(Lengths[i]) / (FadeSeconds * SampleRate)));
        return keep;
    }

    std::array<std::vector<float>, Lines> _lines;
    std::array<float, Lines> _soft{};
    std::array<float, Lines> _keep = Keep();
    size_t _place = 0;
};

/// The power of one channel as ears weigh it: low tones count little, high ones a bit more.
std::vector<double> HeardPower(const std::vector<float>& channel) {
    HighPass rumble(60), bright(1500);
    std::vector<double> power(channel.size());
    for (size_t i = 0; i < channel.size(); ++i) {
        double heard = rumble(channel[i]);
        heard += 0.6 * bright(heard);
        power[i] = heard * heard;
    }
    return power;
}

double Loudness(const Stereo& mix, bool music) {
    std::vector<double> power = HeardPower(mix.left), right = HeardPower(mix.right);
    for (size_t i = 0; i < power.size(); ++i) power[i] = (power[i] + right[i]) / 2;
    size_t window = music ? power.size() : SampleRate / 10;
    double sum = 0, loudest = 0;
    for (size_t i = 0; i < power.size(); ++i) {
        // A running sum over the last window. It is divided by the full window even while that
        // fills, so a steady sound of 0.05 seconds counts half its power. For music the window is
        // the whole mix, and the largest value is the final average.
        sum += power[i] - (i >= window ? power[i - window] : 0);
        loudest = std::max(loudest, sum / double(window));
    }
    return loudest;
}

}  // namespace

void AddRoom(Stereo& mix, double amount) {
    Room room;
    HighPass left(150), right(150);  // echoing basses only make mud
    for (size_t i = 0; i < mix.left.size(); ++i) {
        auto echo = room(float(left(mix.left[i])), float(right(mix.right[i])));
        mix.left[i] += echo[0] * float(amount);
        mix.right[i] += echo[1] * float(amount);
    }
}

void SetLoudness(Stereo& mix, double decibels, bool music) {
    double power = Loudness(mix, music), peak = 0;
    for (const auto* channel : {&mix.left, &mix.right})
        for (float sample : *channel) peak = std::max(peak, double(std::abs(sample)));
    // Silence has no loudness to scale and would divide by zero below.
    if (power <= 0) return;
    // The power is a mean square, hence the root. At -16 dB and a power of 0.01 the gain would be
    // 1.58, but a peak of 0.5 limits it to 0.69 / 0.5 = 1.38.
    float gain = float(std::min(std::pow(10, decibels / 20) / std::sqrt(power), Ceiling / peak));
    for (auto* channel : {&mix.left, &mix.right})
        for (float& sample : *channel) sample *= gain;
}

void FadeOut(Stereo& mix, double seconds) {
    size_t length = std::min(size_t(seconds * SampleRate), mix.left.size());
    for (size_t i = 0; i < length; ++i) {
        // Counted from the end: the last sample gets 0, the middle of the fade 0.5.
        float gain = float(0.5 - 0.5 * std::cos(Pi * double(i) / double(length)));
        mix.left[mix.left.size() - 1 - i] *= gain;
        mix.right[mix.right.size() - 1 - i] *= gain;
    }
}

}  // namespace sounds
