#pragma once

// What dumps of the model tell about bars, bolts and welds besides their position. See record_texts.h.

#include <span>
#include <string>

#include "testing/object_entries.h"

struct db_bolt_s;
class coWeld_c;

std::string qztFormatRebarBlock(int id);  // position, input, and each bar with its points; ends with an empty line
std::string qztFormatScrewLine(int id, bool secondForm);
std::string qztFormatBoltText(const db_bolt_s&);
std::string qztFormatBoltTextV2(const db_bolt_s&);  // with slotted holes, and how many parts it joins
std::string qztFormatWeldText(const coWeld_c&);     // empty when one of its parts has no position

// All entries, in their order. Those of other types and those that can't be read are left out.
std::string qztRebarList(std::span<const qztObjectEntry_t>);
std::string qztScrewList(std::span<const qztObjectEntry_t>, bool secondForm);
std::string qztWeldList(std::span<const qztObjectEntry_t>);
