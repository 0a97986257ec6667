#pragma once

// Values of objects for reports, templates, filters and the programming interface, by template attribute ("WEIGHT_NET", "PROFILE").
// One table for each content type. Numbers in mm, mm², mm³, kg and degrees, dates in seconds of the wall clock; the caller converts.

#include <string>

#include "corpa/store/attributes.h"

namespace model {

using store::Value_t;

struct QueryOptions_s {
    bool designation = true;  // profile names by their designation
    int decimals = -1;        // most decimals of dimensions in profile names; -1: as they stand
};

class ObjectInquiry_i {
public:
    bool GetReportValue(int id, const std::string& name, Value_t&);  // for callers that do not know the type
};

}  // namespace model
