#pragma once

// Which layer, line type, weight and colour exported lines get instead of those that the layer rules and the drawing give them: an XML file
// of the user's.

#include <optional>
#include <string>
#include <vector>

struct expSegmentAttributes_t {
    static constexpr int weightNotSet = -4, colourNotSet = -1;
    std::string layer, lineType;  // empty: as it was
    int weight = weightNotSet;    // hundredths of a millimetre; -3 default, -2 by block, -1 by layer
    int colour = colourNotSet;    // 0 by block, 256 by layer
};

class expLineTypeMapper_c {
public:
    bool Load(const std::string& path);  // false for files that are no mapping: nothing is mapped then
    // The entry for this layer, else the one for all layers. Both texts of the answer are filled.
    std::optional<expSegmentAttributes_t> Map(const std::string& layer, const std::string& lineType) const;

private:
    struct Entry_s {
        std::string layer, lineType;
        expSegmentAttributes_t target;
    };
    std::vector<Entry_s> entries;
};

std::string expFindLineTypeMapping(const std::string& name);  // in the model, its environment and QZ_INP; empty after a line in the log
