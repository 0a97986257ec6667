#pragma once

#include <memory>
#include <string_view>

#include "reports/creators/object_creator.h"

// By how the content type begins: "PART", "PART_SUMMARY". Null for an unknown one.
std::unique_ptr<tplObjectCreator_c> tplCreateObjectCreator(std::string_view contentType, int drawing);
