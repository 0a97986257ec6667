#pragma once

// What the dialog kit's format callbacks do for fields with quantities: stored values in internal units on one side, texts in the user's
// units on the other.
//
// Callback types: 1 value to text, 2 text to value, 3 accept a typed text. The type name "QZ_MACRO" means that values are texts,
// "proCharField" the same for lengths; with any other name a field holds a double (dates an int) and the value is its address. Answers are
// texts or addresses, too, and stay valid until the next call of the same formatter; null leaves the field as it is. The value of several
// objects that differ stands in square brackets, which a typed text may keep.

#include <string_view>

const void* untApplyCommonFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                    int quantity);
const void* untCreateLengthFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                     int quantity, bool modelDimension);
const void* untApplyListFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                  int quantity);
const void* untApplyDateFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                  int quantity);  // 402 with the time, 403 with seconds
const void* untApplyInputDateFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName);
const void* untApplyTemperatureFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                         int quantity);
const void* untApplyTemperatureDifferenceFormatter(const char* dialog, const char* field, int callbackType, const void* value,
                                                   const char* typeName, int quantity);
const void* untApplyPerTemperatureFormatter(const char* dialog, const char* field, int callbackType, const void* value,
                                            const char* typeName, int quantity);
const void* untApplyLengthTextFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName);

// False: the field of the current dialog can't hold this list of stored values, and the user has been told. Cut, it would be another one.
bool untListFitsField(const char* field, std::string_view list);

double untKelvinToDisplay(double kelvin);  // in the user's unit of temperature
double untDisplayToKelvin(double shown);
