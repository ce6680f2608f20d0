#pragma once

#include "runtime/Globals.h"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// How many facts of the race a leader can weigh, and how many actions he chooses from.
constexpr int AI_NN_INPUT_COUNT = 16;
using Globals::AI_NN_OUTPUT_COUNT;

// A feed-forward network: each neuron weighs all of the layer before it, adds its bias, and a
// sigmoid brings the sum between 0 and 1.
class BasicNetwork {
public:
    // Layers from input to output. Weights go the same way: for each neuron those of its sources,
    // then its bias. Sizes that do not fit each other, or the race, are a FormatError.
    BasicNetwork(std::vector<int> layers, std::vector<float> weights);

    int InputCount() const { return layers.front(); }
    std::array<double, AI_NN_OUTPUT_COUNT>
    Compute(std::span<const double, AI_NN_INPUT_COUNT> inputs) const;

private:
    std::vector<int> layers;
    std::vector<float> weights;
};

// A network as it was downloaded, with the facts that it was trained on.
struct BasicNetworkContainer {
    Kwy::BasicNetwork BasicNetwork;
    std::array<bool, AI_NN_INPUT_COUNT> InputsList;
    std::string Version;
};
using NetworkPtr = std::shared_ptr<const BasicNetworkContainer>;

namespace EgReader {
// From the text of a network file; an Error tells what is wrong with it.
NetworkPtr LoadNeuralNetwork(std::string_view textContents);
} // namespace EgReader

// The networks between their download and the objectives that take them, one run long.
class DownloadedNetworkData {
public:
    static void SaveNeuralNetwork(const std::string& label, NetworkPtr network);
    static NetworkPtr LoadNeuralNetwork(const std::string& label); // none when it never came
    static void RemoveNeuralNetwork(const std::string& label);

    static void SetNeuralNetworksLoaded(bool loaded);
};

} // namespace Kwy
