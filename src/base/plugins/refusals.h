#pragma once

// Why a call of somebody's own program didn't do what it was asked for: the session log tells it in a sentence, with the name of the call
// and the values that it was given. `dotServe` (openapi/model/record.h) does so for each call of the programming interface that answers 0,
// components/rpc/dispatch.cpp for the commands of component applications; an operation that knows the reason says
// `return dotRefuse("there is no profile " + dotQuoted(name));`.

#include <cstdint>
#include <functional>
#include <iterator>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/process/guest_folder.h"

int dotRefuse(std::string_view reason);        // 0, for the operation to answer. The first reason of a call counts
int dotRefuseToClient(const std::string& reason);  // the same, where it may also be a step of a client's macro
void dotSuspect(std::string_view flaw);        // the reason of a call that is refused without one
void dotNotice(std::string_view remark);       // the call goes on, though probably not as its program means it
const std::string& dotLastRefusal();           // of the call that was refused last
std::string dotQuoted(std::string_view text);  // of a caller: cut, and without what a log can't show

class dotCall_c {  // while a call runs; one may cause another
public:
    explicit dotCall_c(const char* name);
    ~dotCall_c();
    dotCall_c(const dotCall_c&) = delete;
    dotCall_c& operator=(const dotCall_c&) = delete;

    const char* Name() const { return name; }
    bool IsOnItsThread() const;                                    // that of the user interface. False is told
    void TellRefusal(const std::function<std::string()>& values);  // once, where calls of one export lie inside each other

private:
    const applGuestFolder_c folder;
    friend int dotRefuse(std::string_view);
    friend void dotSuspect(std::string_view);
    friend void dotNotice(std::string_view);
    const char* const name;
    std::string reason, suspicion;
    bool isTold = false;
    dotCall_c* const outer;
};

// --- Values of records, as far as their names tell a reader something -----------------------------------------

void dotTellValue(std::string& out, const char* name, std::string_view text);
void dotTellValue(std::string& out, const char* name, int32_t number);
void dotTellValue(std::string& out, const char* name, double number);
void dotTellObject(std::string& out, const char* name, int32_t id);  // and what it is
void dotSuspectNumbers(const void* record, size_t size);             // when one is infinite or undefined

template <class Record>
void dotTellRecord(std::string& out, const Record& record) {
    if constexpr (requires { sizeof(Record); }) dotSuspectNumbers(&record, sizeof(Record));
    const auto text = [&out](const char* name, const auto& field) {
        const std::string_view whole(field, std::size(field));
        dotTellValue(out, name, whole.substr(0, whole.find('\0')));
    };
    if constexpr (requires { int32_t{record.head.type}; }) dotTellValue(out, "type", record.head.type);
    if constexpr (requires { int32_t{record.head.query}; }) dotTellValue(out, "request", record.head.query);
    if constexpr (requires { int32_t{record.query}; }) dotTellValue(out, "request", record.query);
    if constexpr (requires { int32_t{record.operation}; }) dotTellValue(out, "operation", record.operation);
    if constexpr (requires { int32_t{record.mode}; }) dotTellValue(out, "mode", record.mode);
    if constexpr (requires { int32_t{record.number}; }) dotTellValue(out, "number", record.number);
    if constexpr (requires { int32_t{record.id}; }) dotTellObject(out, "object", record.id);
    if constexpr (requires { int32_t{record.object.id}; }) dotTellObject(out, "object", record.object.id);
    if constexpr (requires { int32_t{record.head.object.id}; }) dotTellObject(out, "object", record.head.object.id);
    if constexpr (requires { int32_t{record.base.head.object.id}; }) dotTellObject(out, "object", record.base.head.object.id);
    if constexpr (requires { int32_t{record.base.father.id}; }) dotTellObject(out, "father", record.base.father.id);
    if constexpr (requires { int32_t{record.main}; }) dotTellObject(out, "main part", record.main);
    if constexpr (requires { int32_t{record.main.object.id}; }) dotTellObject(out, "main part", record.main.object.id);
    if constexpr (requires { int32_t{record.secondary.object.id}; }) dotTellObject(out, "secondary part", record.secondary.object.id);
    if constexpr (requires { int32_t{record.boltedTo.id}; }) dotTellObject(out, "bolted to", record.boltedTo.id);
    if constexpr (requires { int32_t{record.toBeBolted.id}; }) dotTellObject(out, "bolted", record.toBeBolted.id);
    if constexpr (requires { std::string_view(record.name, std::size(record.name)); }) text("name", record.name);
    if constexpr (requires { std::string_view(record.profile, std::size(record.profile)); }) text("profile", record.profile);
    if constexpr (requires { std::string_view(record.material, std::size(record.material)); }) text("material", record.material);
    if constexpr (requires { std::string_view(record.standard, std::size(record.standard)); }) text("standard", record.standard);
    if constexpr (requires { double{record.size}; }) dotTellValue(out, "size", record.size);
    if constexpr (requires { std::string_view(record.folder, std::size(record.folder)); }) text("folder", record.folder);
    if constexpr (requires { std::string_view(record.file, std::size(record.file)); }) text("file", record.file);
}
inline void dotTellRecord(std::string& out, const int32_t& number) { dotTellValue(out, "number", number); }

template <class Argument>  // of a call: a record, or a text
void dotTellArgument(std::string& out, Argument& argument) {
    if constexpr (std::is_same_v<Argument, const char>)
        dotTellValue(out, "text", std::string_view(&argument));
    else if constexpr (!std::is_same_v<Argument, char>)  // a place for a text
        dotTellRecord(out, argument);
}
