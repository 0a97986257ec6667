/*
 * Answers for a part; derived classes pass their own contentType and override Answer.
 */
#pragma once

#include "reports/content/objects/tpl_object.h"

class tplPart_c : public tplObject_c {
public:
    tplPart_c(int id, int parent, const char* contentType = "PART") : tplObject_c(id, contentType, parent) {}
    tplAnswer_t Answer(std::string_view name) override;
};
