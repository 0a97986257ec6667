/*
 * Holds the longer answers to the analysis library: an error dialog that can open the analysis
 * log, a question dialog and the creation of a beam between two points.
 */
#include "shell/callbacks/analysis_callbacks.h"

#include "corpa/model/model.h"

void AnalysisCB_c::ShowErrorDialog(int code, Text_t text, int) {
    const diaErrorAnswer_t showLog = [](int* button) {
        constexpr int openLogFile = 12;
        return button && *button == openLogFile ? DisplayTextFile("Analysis.log", true) : 0;
    };
    diaShowErrorDialog(code, showLog, text.empty() ? nullptr : text.c_str());
}

int AnalysisCB_c::DisplayQuestionDialog(const std::string (&texts)[10]) {
    const char* buttons[6];
    // Buttons stand in texts[4] to texts[9]. An empty text becomes null, so a question with two
    // buttons passes four nulls after them.
    for (int i = 0; i < 6; ++i) buttons[i] = texts[4 + i].empty() ? nullptr : texts[4 + i].c_str();
    return kit_dad_displayquestiondialog(texts[0].c_str(), texts[1].c_str(), texts[2].c_str(), texts[3].c_str(), buttons[0], buttons[1],
                                         buttons[2], buttons[3], buttons[4], buttons[5]);
}

int AnalysisCB_c::CreatePartFromPoints(const Vector_c& a, const Vector_c& b, Text_t profile, Text_t material) {
    db_part_s part;
    part.profile = profile;
    part.material = material;
    return model::Model_i::Get()->CreateBeam(part, a, b);
}
