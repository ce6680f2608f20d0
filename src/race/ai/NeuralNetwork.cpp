#include "race/ai/NeuralNetwork.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>

namespace Kwy {

// Networks come from outside, so they must not decide how much memory a race takes.
constexpr int MOST_LAYERS = 4, MOST_NEURONS = 256;

BasicNetwork::BasicNetwork(std::vector<int> sizes, std::vector<float> values)
    : layers(std::move(sizes)), weights(std::move(values)) {
    const auto fits = [](int neurons) { return neurons >= 1 && neurons <= MOST_NEURONS; };
    if (layers.size() < 2 || layers.size() > MOST_LAYERS || !std::ranges::all_of(layers, fits) ||
        layers.front() > AI_NN_INPUT_COUNT || layers.back() != AI_NN_OUTPUT_COUNT)
        throw FormatError(fmt::format("layers of {} neurons", fmt::join(layers, ", ")));
    std::size_t needed = 0;
    for (std::size_t i = 1; i < layers.size(); ++i)
        needed += std::size_t(layers[i - 1] + 1) * std::size_t(layers[i]);
    if (weights.size() != needed)
        throw FormatError(fmt::format("{} weights instead of {}", weights.size(), needed));
}

std::array<double, AI_NN_OUTPUT_COUNT>
BasicNetwork::Compute(std::span<const double, AI_NN_INPUT_COUNT> inputs) const {
    std::array<double, MOST_NEURONS> sources{}, results{};
    std::ranges::copy(inputs, sources.begin());
    const float* weight = weights.data();
    for (std::size_t layer = 1; layer < layers.size(); ++layer) {
        for (int neuron = 0; neuron < layers[layer]; ++neuron) {
            double sum = 0;
            for (int source = 0; source < layers[layer - 1]; ++source)
                sum += *weight++ * sources[std::size_t(source)];
            results[std::size_t(neuron)] = 1 / (1 + std::exp(-(sum + *weight++)));
        }
        sources = results;
    }
    std::array<double, AI_NN_OUTPUT_COUNT> outputs;
    std::copy_n(results.begin(), AI_NN_OUTPUT_COUNT, outputs.begin());
    return outputs;
}

namespace EgReader {

namespace {

// Lines of a network file, counted from 1. The others belong to the tool that trained it.
constexpr std::size_t LAYERS_LINE = 13, WEIGHTS_LINE = 19, VERSION_LINE = 27, INPUTS_LINE = 28;

std::vector<std::string> ListBehindEquals(const std::string& line) {
    const std::size_t equals = line.find('=');
    if (equals == std::string::npos)
        throw FormatError("a list without \"=\"");
    return Split(std::string_view(line).substr(equals + 1), ',');
}

} // namespace

NetworkPtr LoadNeuralNetwork(std::string_view textContents) {
    const std::vector<std::string> lines =
        Split(ReplaceAll(ReplaceAll(std::string(textContents), "\r\n", "\n"), "\r", "\n"), '\n');
    if (lines.size() < INPUTS_LINE)
        throw FormatError(fmt::format("{} lines instead of {}", lines.size(), INPUTS_LINE));

    std::vector<int> layers;
    for (const std::string& size : ListBehindEquals(lines[LAYERS_LINE - 1]))
        layers.push_back(ParseInt(size));
    std::ranges::reverse(layers); // the file begins with the output
    std::vector<float> weights;
    for (const std::string& weight : ListBehindEquals(lines[WEIGHTS_LINE - 1]))
        weights.push_back(ParseFloat(weight));

    const std::vector<std::string> entries = SplitNonEmpty(lines[INPUTS_LINE - 1], ',');
    if (entries.size() < AI_NN_INPUT_COUNT)
        throw FormatError(
            fmt::format("{} inputs instead of {}", entries.size(), AI_NN_INPUT_COUNT));
    std::array<bool, AI_NN_INPUT_COUNT> inputs;
    std::transform(entries.begin(), entries.begin() + AI_NN_INPUT_COUNT, inputs.begin(),
                   [](const std::string& entry) { return entry != "-1"; });

    BasicNetwork network(std::move(layers), std::move(weights));
    if (network.InputCount() < std::ranges::count(inputs, true))
        throw FormatError(fmt::format("only {} neurons for its inputs", network.InputCount()));
    return std::make_shared<BasicNetworkContainer>(BasicNetworkContainer{
        std::move(network), inputs,
        ReplaceAll(ReplaceAll(lines[VERSION_LINE - 1], "exampleInput", ""), " v", "")});
}

} // namespace EgReader

namespace {

struct NetworkStore {
    std::map<std::string, NetworkPtr> neuralNetworks; // by label
    bool loaded = false;
};
PerRun<NetworkStore> store;

} // namespace

void DownloadedNetworkData::SaveNeuralNetwork(const std::string& label, NetworkPtr network) {
    NetworkPtr& place = store->neuralNetworks[label];
    if (place)
        Log::Warning("DownloadedNetworkData::SaveNeuralNetwork - replaces the network " + label);
    place = std::move(network);
}

NetworkPtr DownloadedNetworkData::LoadNeuralNetwork(const std::string& label) {
    const auto found = store->neuralNetworks.find(label);
    return found == store->neuralNetworks.end() ? nullptr : found->second;
}

void DownloadedNetworkData::RemoveNeuralNetwork(const std::string& label) {
    store->neuralNetworks.erase(label);
}

void DownloadedNetworkData::SetNeuralNetworksLoaded(bool loaded) {
    store->loaded = loaded;
}

} // namespace Kwy
