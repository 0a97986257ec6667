#pragma once

#include <string>

#include "corpa/model/model.h"
#include "corpa/store/store.h"
#include "support/folders.h"

bool openModel(const std::string& path, bool create = false, int* errorBits = nullptr);  // in the order of the application
void closeModel();
bool saveModel();

class OpenModel {  // a new model in a folder of its own, open until the end of the scope
public:
    explicit OpenModel(const std::string& name = "bridge");
    ~OpenModel() { closeModel(); }
    OpenModel(const OpenModel&) = delete;
    OpenModel& operator=(const OpenModel&) = delete;
    model::Model_i* operator->() const { return model::Model_i::Get(); }

private:
    TemporaryFolder temporary;

public:
    const std::string folder, path;  // of the model and of its database
};

int addPart(const std::string& name, const std::string& profile, Vector_c start, Vector_c end);  // with its points; not committed
std::string modelContent();  // every row of the model and the definitions
