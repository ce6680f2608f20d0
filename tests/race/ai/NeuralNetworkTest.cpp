#include "race/ai/NeuralNetwork.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kwy {
namespace {

constexpr const char* ALL_ON = "0,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15";

// A file like those of the trainer, with these lists in their lines.
std::string File(const std::string& layers, const std::string& weights,
                 const std::string& inputs = ALL_ON, const std::string& lineEnd = "\n") {
    std::string text;
    for (int line = 1; line <= 28; ++line) {
        text += line == 13   ? "layerCounts=" + layers
                : line == 19 ? "weights=" + weights
                : line == 27 ? "exampleInput v12"
                : line == 28 ? inputs
                             : "anything, =";
        text += lineEnd;
    }
    return text;
}

std::string Weights(int count, const std::string& weight = "0") {
    std::string text = weight;
    for (int i = 1; i < count; ++i)
        text += ",0";
    return text;
}

} // namespace

TEST(NeuralNetwork, WeighsItsInputsLayerByLayer) {
    // Two inputs, one hidden neuron, 13 outputs of which the first sees it.
    const std::string inputs = "-1,1,-1,3,-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,-1";
    for (const char* lineEnd : {"\n", "\r", "\r\n"}) {
        const NetworkPtr network = EgReader::LoadNeuralNetwork(
            File("13,1,2", "2,-1,0.5,4,1" + ("," + Weights(24)), inputs, lineEnd));
        EXPECT_EQ(network->Version, "12");
        EXPECT_TRUE(network->InputsList[1] && network->InputsList[3]);
        EXPECT_FALSE(network->InputsList[0]);
        const auto outputs =
            network->BasicNetwork.Compute(std::array<double, AI_NN_INPUT_COUNT>{0.5, 1});
        const auto sigmoid = [](double sum) { return 1 / (1 + std::exp(-sum)); };
        EXPECT_DOUBLE_EQ(outputs[0], sigmoid(4 * sigmoid(2 * 0.5 - 1 + 0.5) + 1));
        EXPECT_DOUBLE_EQ(outputs[12], 0.5);
    }
}

TEST(NeuralNetwork, RefusesFilesThatDoNotFitTheRace) {
    const std::string fine = File("13,16", Weights(13 * 17));
    EXPECT_NO_THROW(EgReader::LoadNeuralNetwork(fine));
    const std::string wrong[] = {
        "",
        fine.substr(0, fine.rfind("\n", fine.size() - 2)), // without its last line
        File("13,16", Weights(13 * 17 - 1)),
        File("12,16", Weights(12 * 17)),
        File("13,17", Weights(13 * 18)),
        File("13,15", Weights(13 * 16)), // all 16 inputs are on
        File("13", ""),
        File("13,4,4,4,16", Weights(16 * 4 + 4 + 20 + 20 + 13 * 5)),
        File("13,-1,16", Weights(13)),
        File("13,2000000000,16", Weights(13)),
        File("13,many,16", Weights(13)),
        File("13,16", Weights(13 * 17, "1e99")),
        File("13,16", Weights(13 * 17, "nan")),
        File("13,16", Weights(13 * 17), "1,2,3"),
    };
    for (const std::string& text : wrong) {
        SCOPED_TRACE(text);
        EXPECT_THROW(EgReader::LoadNeuralNetwork(text), Error);
    }
}

} // namespace Kwy
