#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "geometry/plain.h"

std::string unx_get_version_text();        // "21.0"
std::string unx_get_version_label_text();  // "21.0 (build 1234)"
std::string unx_get_build_number_text();
std::string unx_get_revision_date_text();  // dd.mm.yyyy

struct mainGUIDCreator {
    static std::string CreateGuid();  // random, upper case, with hyphens, without braces
};

double tool_vector_angle(const Vector_c&,
                         int plane = 0);  // direction in degrees, 0 to 360. Plane 0, 1: XY, 2: XZ, 3: YZ; 0 for a null vector
double tool_rad_to_deg(double radians);
double tool_deg_to_grad(double degrees);

namespace tools {

std::string CutUtf8(std::string_view text, size_t bytes);  // at most so many bytes, never half a character

// A line of an attribute file, `dialog.name value`: 0 integer, 1 number with '.' or exponent, 2 text in quotes, -1 no such line.
int ParseAttributeLine(std::string_view line, std::string& name, int& i, double& d, std::string& text);

class nocopy {
protected:
    nocopy() = default;
    ~nocopy() = default;
    nocopy(const nocopy&) = delete;
    nocopy& operator=(const nocopy&) = delete;
};

}  // namespace tools

class SearchList_c {  // identifiers in the order of their arrival, each once
public:
    bool Add(int id) {  // false when it is there already
        if (!known.insert(id).second) return false;
        ids.push_back(id);
        return true;
    }
    auto begin() const { return ids.begin(); }
    auto end() const { return ids.end(); }
    size_t size() const { return ids.size(); }

private:
    std::vector<int> ids;
    std::unordered_set<int> known;
};
