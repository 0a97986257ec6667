// A model that an earlier program has stored tells today's program the same, and its sheets show the same. Each folder of
// tests/scenarios/yesterday/ holds such a model, questions to it (ask_….txt, scripts of the program), and the answers under the name behind
// "ask_". The answers are renewed when a change means them to be others; the models and what is asked stay: see docs/guide.md.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <regex>
#include <set>
#include <sstream>

#include "support/host_program.h"

namespace fs = std::filesystem;

namespace {

std::vector<fs::path> questions() {
    std::vector<fs::path> scripts;
    for (const auto& file : fs::recursive_directory_iterator(YESTERDAY))
        if (file.path().filename().string().starts_with("ask_")) scripts.push_back(file.path());
    std::ranges::sort(scripts);
    return scripts;
}

std::vector<std::string> linesOf(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
}

// Of what dialogs show the values that are not empty, by the names of their fields; and no buttons, dates and identifiers: these change.
std::string withoutTrifles(const std::string& text) {
    const std::regex empty("(.* = (off|\"\"|.* \\(greyed\\))|  +(checkbutton \\S+ = on|(pushbutton|textlabel|tabbeditem) .*))"),
        field("^( +)[a-z]+ (\\S+)( \"[^\"]*\")? = "), date("[0-9]{2}\\.[0-9]{2}\\.[0-9]{4}"),
        drawn("^([A-Z_]+ +)[0-9]+( +-?[0-9.]+ +-?[0-9.]+  )");
    std::string rest;
    for (const std::string& line : linesOf(text))
        if (!std::regex_match(line, empty))
            rest +=
                std::regex_replace(std::regex_replace(std::regex_replace(line, field, "$1$2 = "), date, "(date)"), drawn, "$1$2") + '\n';
    return rest;
}

// Of a dump with lines like "GUID PART name = "COLUMN"": each object once, and below it what is not empty.
std::string fieldsOf(const std::string& dump) {
    std::string text, object;
    const std::regex empty(" = (\"\"|-|0( 0)*)?$"), guid("([0-9a-f]{8})(-[0-9a-f]{4}){3}-[0-9a-f]{12}");
    for (const std::string& line : linesOf(dump)) {
        const size_t end = line.find(' ', line.find(' ') + 1);
        if (end == line.npos || std::regex_search(line, empty)) continue;
        if (const std::string its = line.substr(0, end); its != object) text += (object = its) + '\n';
        text += "  " + line.substr(end) + '\n';
    }
    return std::regex_replace(text, guid, "$1");
}

class Yesterday : public testing::TestWithParam<fs::path> {
protected:
    Yesterday() { program.environment = {{"TZ", "UTC"}, {"QZ_CREATE_LIBRARY_DUMP", "TRUE"}}; }

    std::string Answer() {  // what the script prints and dumps
        const std::string home = program.home.path(), model = home + "/hall", output = home + "/output.txt";
        fs::copy(GetParam().parent_path() / "hall", model, fs::copy_options::recursive);
        writeFile(model + "/qz_user.tester", "");  // he has closed its views: a new one would have another GUID each time
        const int code = program.Start({model, GetParam()}, output).value().Wait(100000).value_or(-1);
        std::string text = readFile(output);
        EXPECT_EQ(code, 0) << text;
        for (size_t at; (at = text.find(home)) != text.npos;) text.erase(at, home.size());
        text = withoutTrifles(text);
        const std::set<fs::path> files(fs::directory_iterator(model), {});
        for (const fs::path& file : files) {
            if (file.extension() == ".tfr") text += '\n' + readFile(file);
            if (file.extension() == ".dmp") text += '\n' + fieldsOf(readFile(file));
        }
        return text;
    }

    HostProgram program;
};

}  // namespace

TEST_P(Yesterday, AnswersTheSame) {
    const std::string stored = GetParam().parent_path() / GetParam().filename().string().substr(4), now = program.home / "now.txt";
    const std::string answer = Answer();
    if (std::getenv("RENEW_STORED_TEXTS")) return writeFile(stored, answer);
    writeFile(now, answer);
    const std::string difference = program.home / "difference.txt";
    const auto code = os::Start("/usr/bin/diff", {"-U1", "-F", "^[\"a-z0-9]", stored, now}, {.output = difference}).value().Wait(10000);
    if (code != 0)
        ADD_FAILURE() << readFile(difference).substr(0, 5000)
                      << "\nIf this is meant, run the test with RENEW_STORED_TEXTS=1, look at all of it with git diff, and commit it.";
}

INSTANTIATE_TEST_SUITE_P(Models, Yesterday, testing::ValuesIn(questions()), [](const auto& info) {
    return std::regex_replace(info.param.parent_path().filename().string() + info.param.stem().string().substr(3), std::regex("\\W"), "_");
});
