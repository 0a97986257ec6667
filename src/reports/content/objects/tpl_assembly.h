/*
 * Declares the objects that answer template fields for assemblies and cast units. Both classes
 * hand their names to AnswerBy together with the content table to read, which is how they share
 * one set of fields.
 */
#pragma once

#include "reports/content/objects/tpl_object.h"

class tplAssembly_c : public tplObject_c {
public:
    tplAssembly_c(int id, int parent, const char* contentType = "ASSEMBLY") : tplObject_c(id, contentType, parent) {}
    tplAnswer_t Answer(std::string_view name) override;

protected:
    tplAnswer_t AnswerBy(const char* table, std::string_view name);
};

class tplCastUnit_c : public tplAssembly_c {  // has all values of an assembly, too
public:
    tplCastUnit_c(int id, int parent, const char* contentType = "CAST_UNIT") : tplAssembly_c(id, parent, contentType) {}
    tplAnswer_t Answer(std::string_view name) override;
};
