#pragma once

// Problems that the analysis, the loads and the model library report as codes, told to the user.

using diaErrorAnswer_t = int (*)(int* button);  // hears which button was pressed: 10, 11 or 12

class diaError_c {
public:
    explicit diaError_c(int answer = 10) : answer(answer) {}
    virtual ~diaError_c() = default;

    // Each knows codes of its own, and shows nothing for others. The callback, or none, stays until the next of these calls.
    virtual void Show(int code, diaErrorAnswer_t, const char* detail);
    virtual void ShowCode(int code, diaErrorAnswer_t);
    virtual int ReportAnswer();  // 0

private:
    int answer;
};

int diaShowErrorDialog(int code, diaErrorAnswer_t, const char* detail);  // Show with a detail, else ShowCode. 0, as the next two

// Buttons are label keys or null. The warning doesn't wait; the question does, and being closed counts as its second button.
int diaShowCoWarning(const char* message, const char* first, const char* second, const char* third);
int diaAskErrorQuestion(const char* message, const char* first, const char* second, const char* third, int code);

void diaShowDatabaseReadError(unsigned flags);  // why a model could not be read, or only with faults
const char* diaGetLabelTextOrEmpty(const char* labelKey);
