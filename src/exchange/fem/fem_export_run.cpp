/*
 * Runs an export from the file name to the closing message: a model is prepared from the parts,
 * the writer of the format puts it into the file, and what had to be left out is counted. A run
 * that is cancelled or finds no parts ends before the output file is set up. The project lines for
 * the head of a file are made here too.
 */
#include "exchange/fem/fem_export_run.h"
#include "exchange/api/outcome.h"

#include <cstdio>

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/progress.h"
#include "corpa/records/service_records.h"
#include "exchange/api/parameters.h"
#include "exchange/fem/fem_dates.h"
#include "exchange/fem/fem_preparation.h"
#include "fundora/misc.h"
#include "model/components/selected_parts.h"

namespace {

// Outlives the run, so that fem_left_to_others can still tell of it; the next run that gets as far
// as writing replaces it.
Ids_t looseParts;

}  // namespace

std::string fem_left_to_others() {
    const std::string parts = " " + msgGetText("info", "analysis_file_has_parts_alone");
    if (looseParts.empty()) return parts;
    std::string loose = " " + msgGetText("info", "members_end_beside_others");
    size_t position = 0;
    msgPutArgument(loose, position, std::to_string(looseParts.size()));
    msgPutArgument(loose, position, jointNamesOf(looseParts));
    return parts + loose;
}

int fem_run_export(int macro, const femWriter_t& write) {
    const std::string file = qzTextParameter("filename", macro);
    if (file.empty()) {
        std::puts("\aIllegal file. Nothing exported.");
        return qzFail(qzNoFileName);
    }
    fem_database_c fem;
    const Progress_c progress("albl_Exporting_parts");
    int shapes = 0, left = 0;
    const int count = fem_prepare_export(macro, fem, shapes);
    // Asked before the count, or a cancelled run could be reported as an empty selection.
    if (progress.IsCancelled()) {
        msgShowCancelled();
        return 0;
    }
    if (!count) return qzFailWithoutSelection();
    looseParts = fem_loose_parts(fem);
    OutputFile_c out(file);
    const bool areAlike = write(fem, file, out, left);
    left += shapes;
    // `left` now holds the writer's count and the shapes from the preparation; when saving fails,
    // all members are reported instead.
    const bool isSaved = out.Close(), isWhole = isSaved && !left;
    if (isWhole)
        std::puts(" Parts exported OK");
    else
        std::printf("Warning: %d parts not transferred\n", isSaved ? left : int(fem.members.size()));
    if (!isSaved) return qzFailToWrite(file);
    return qzOutcomeOf(isWhole, !areAlike);
}

std::string fem_project_lines(const std::string& comment) {
    db_project_c_tag project;
    const bool isKnown = models().GetProject(project);
    std::string lines;
    const auto add = [&](const char* label, std::string value) {
        // Compared as unsigned, since bytes of UTF-8 above 127 would be negative in a signed char
        // and become blanks.
        for (char& c : value)
            if ((unsigned char)c < ' ') c = ' ';  // the comment ends with its line
        lines += comment + " " + label + " '" + value + "'\n";
    };
    const auto text = [&](int number) { return isKnown ? project.text[number - 1] : std::string(); };
    add("DATE          ", fem_date_text());
    add("AUTHOR        ", text(6));
    add("ORGANIZATION  ", text(3));
    add("SYSTEM        ", "VorskGirdex " + unx_get_version_label_text());
    add("BUILDING_SITE ", text(5));
    add("PROJECT NUMBER", text(1));
    add("PROJECT NAME  ", text(2));
    return lines;
}
