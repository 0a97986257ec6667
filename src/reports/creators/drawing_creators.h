#pragma once

// Drawings, their revisions, and what headers and the project show.

#include "reports/creators/object_creator.h"

class tplDrawingCreator_c : public tplObjectCreator_c {
public:
    tplDrawingCreator_c();
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;

protected:
    std::vector<int> GetSelectedObjects() override;  // in the list of drawings
};

class tplRevisionCreator_c : public tplObjectCreator_c {
public:
    tplRevisionCreator_c();
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;

protected:
    std::vector<int> GetAllObjects() override { return {}; }  // only under their drawings
};

class tplHeaderCreator_c : public tplObjectCreator_c {  // parts
public:
    tplHeaderCreator_c();
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;

protected:
    std::vector<int> GetAllObjects() override { return {}; }  // only under what they are part of
};

class tplProjectCreator_c : public tplObjectCreator_c {  // one row
public:
    tplProjectCreator_c();
    int CreateChildObjects(const tplRecord_s&, tplContent_e) override { return 0; }

protected:
    std::vector<int> GetAllObjects() override;
    std::vector<int> GetSelectedObjects() override { return GetAllObjects(); }
    bool IsAcceptedObject(const tplRecord_s&) override;
};
