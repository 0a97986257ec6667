// What earlier programs wrote is read, field by field. yesterday.txt holds a record of each kind with all its fields, as the program wrote
// it on the day when the last field was added: a line is the type and the body. The lines stay as they are for good. A field that gets
// another name, or a value another form, is lost from the models of all users.

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <sstream>

#include "calvix/analysis.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/records/registry.h"
#include "corpa/store/body.h"
#include "plana/drawings.h"
#include "platform/corpa/store_content.h"
#include "support/folders.h"

using namespace model::store;

TEST(Yesterday, EveryFieldOfEveryKindIsStillRead) {
    RegisterModelRecords();
    analysis::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), &productmodel::Structural());
    drawings::Drawings_i::Get()->InitialiseServices();

    const std::string file = YESTERDAY;
    std::multimap<int, std::string> stored;
    std::istringstream lines(readFile(file));
    for (std::string line; std::getline(lines, line);) {
        const int type = std::stoi(line);
        const std::string body = line.substr(line.find(' ') + 1);
        stored.emplace(type, body);
        const auto record = MakeRecord(type);
        ASSERT_TRUE(record) << "no longer known: " << type;
        Unknown_t unknown;
        EXPECT_TRUE(ReadBody(body, *record, unknown)) << line;
        for (const auto& [place, text] : unknown) ADD_FAILURE() << "type " << type << " loses its field " << place << ": " << text;
        std::string written;
        WriteBody(*record, written);
        EXPECT_EQ(written.size(), body.size()) << "type " << type << " is written as " << written;  // maybe in another order
    }

    const bool isRenewed = std::getenv("RENEW_STORED_TEXTS");
    for (int type = 1; type < 2000; ++type) {
        const auto record = MakeRecord(type);
        if (!record) continue;
        fillFields(*record);
        std::string body;
        WriteBody(*record, body);
        const auto [first, end] = stored.equal_range(type);
        if (std::any_of(first, end, [&](const auto& known) { return known.second == body; })) continue;
        if (!isRenewed)
            ADD_FAILURE() << "type " << type << " has other fields now: add them by running this test with RENEW_STORED_TEXTS=1";
        stored.emplace(type, body);
    }
    std::string text;
    for (const auto& [type, body] : stored) text += std::to_string(type) + ' ' + body + '\n';
    if (isRenewed) writeFile(file, text);
}
