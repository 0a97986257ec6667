#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "fundora/common.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"
#include "support/folders.h"

struct Options_c : common::Option_i {  // a table of texts
    std::map<std::string, std::string, std::less<>> values;
    std::string GetString(std::string_view name) override { return values.contains(name) ? values.find(name)->second : ""; }
    bool GetBool(std::string_view name) override { return GetString(name) == "TRUE"; }
    int GetInt(std::string_view name) override { return std::atoi(GetString(name).c_str()); }
    double GetDouble(std::string_view name) override { return std::atof(GetString(name).c_str()); }
    bool IsIntegerDefined(std::string_view name) override { return values.contains(name); }
    bool IsDoubleDefined(std::string_view name) override { return values.contains(name); }
    bool IsImperialDate() override { return false; }
    bool IsImperialTime() override { return false; }
    void AddAllOptionsListener(std::function<void(const std::string&, double)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, bool)>) override {}
    void AddAllOptionsListener(std::function<void(const std::string&, int)>) override {}
    void AddListener(const std::string&, std::function<void(double)>) override {}
    void AddListener(const std::string&, std::function<void(const std::string&)>) override {}
    void AddListener(const std::string&, std::function<void(bool)>) override {}
    void AddListener(const std::string&, std::function<void(int)>) override {}
};

class DeliveredCatalogs : public testing::Test {  // the catalogs that ship, open for a new model
protected:
    void SetUp() override {
        options.values["QZ_PROFDB"] = runFolder() + "/catalogs/";
        catalogs::options::SetInstance(&options);
        ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
        profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        ASSERT_TRUE(profiles);
    }
    void TearDown() override {
        catalogs::CloseCatalogs();
        catalogs::options::SetInstance(nullptr);
    }

    TemporaryFolder model;
    Options_c options;
    catalogs::ProfileManager_i* profiles = nullptr;
};
