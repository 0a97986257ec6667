#pragma once

#include "reports/content/objects/tpl_object.h"

class tplProject_c : public tplObject_c {  // the same whichever object asks, also in its user-defined attributes
public:
    tplProject_c(int id, int parent) : tplObject_c(id, "PROJECT", parent) {}
    tplAnswer_t Answer(std::string_view name) override;
    tplAnswer_t GetTypedAttribute(const std::string& name) override;
};

class tplHeader_c : public tplObject_c {  // headers and footers: the project, the active drawing and its last revision
public:
    tplHeader_c(int id, int parent) : tplObject_c(id, "HEADER", parent) {}
    tplAnswer_t Answer(std::string_view name) override;
    tplAnswer_t GetTypedAttribute(const std::string&) override { return {}; }  // it stands for no object
};
