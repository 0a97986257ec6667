#pragma once

// STEP physical files whose entities we know ourselves: analysis and detailing exchange. (IFC models with geometry: reference_file.h.)

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace step {

struct Header_s {
    std::vector<std::string> description{};
    std::string implementationLevel = "2;1";
    std::string name{}, timeStamp{};
    std::vector<std::string> author{}, organisation{};
    std::string preprocessor{}, originatingSystem{}, authorisation{};
    std::vector<std::string> schemas{};
};

std::string EncodeText(const std::string& utf8);  // as it stands between the quotes of a string: in ASCII

struct Entity_s;

class Value_s {  // of one attribute. Asked for another kind it answers 0 or empty
public:
    enum Kind_e { Null, Derived, Integer, Number, String, Enumeration, Instance, Aggregate, TypedValue };

    Value_s() = default;  // $
    Value_s(int value) : kind(Integer), integer(value) {}
    Value_s(double value) : kind(Number), number(value) {}
    Value_s(std::string value) : kind(String), text(std::move(value)) {}
    Value_s(const char* value) : kind(String), text(value) {}
    Value_s(std::vector<Value_s> values) : kind(Aggregate), values(std::move(values)) {}
    static Value_s MakeEnum(std::string name) { return Value_s(Enumeration, std::move(name)); }  // without dots
    static Value_s MakeBool(bool value) { return MakeEnum(value ? "T" : "F"); }
    static Value_s MakeReference(int id);
    static Value_s MakeTyped(std::string type, Value_s value);
    static Value_s MakeDerived() { return Value_s(Derived, {}); }  // *

    Kind_e GetKind() const { return kind; }
    bool IsNull() const { return kind == Null || kind == Derived; }
    int64_t Int() const {
        return kind == Integer ? integer : kind == Number ? static_cast<int64_t>(number) : kind == TypedValue ? values[0].Int() : 0;
    }
    double Real() const { return kind == Number ? number : kind == Integer ? double(integer) : kind == TypedValue ? values[0].Real() : 0; }
    const std::string& Text() const;  // UTF-8
    std::string_view Enum() const {
        return kind == Enumeration ? std::string_view(text) : kind == TypedValue ? values[0].Enum() : std::string_view();
    }
    int Reference() const { return kind == Instance ? static_cast<int>(integer) : 0; }
    std::span<const Value_s> List() const {
        return kind == Aggregate ? std::span<const Value_s>(values) : kind == TypedValue ? values[0].List() : std::span<const Value_s>();
    }
    std::string_view Typed() const { return kind == TypedValue ? std::string_view(text) : std::string_view(); }  // name of the type

private:
    friend struct Parser_s;
    friend class Writer_c;
    Value_s(Kind_e kind, std::string text) : kind(kind), text(std::move(text)) {}
    Kind_e kind = Null;
    int64_t integer = 0;
    double number = 0;
    std::string text;
    std::vector<Value_s> values;
};

struct Entity_s {  // a complex entity has no type, and one typed list for each of its parts
    std::string_view type;
    std::vector<Value_s> values;
    const Value_s& operator[](size_t i) const;  // null beyond the last one
};

class File_c {
public:
    static std::optional<File_c> Read(const std::string& path, std::string* error = nullptr);
    using Progress_t = std::function<bool(size_t done, size_t total)>;  // in bytes; false cancels
    static std::optional<File_c> Parse(std::string content, std::string* error = nullptr, const Progress_t& = {});
    const Entity_s* Find(int id) const;          // parsed when first asked for; null: none, or malformed
    std::optional<Entity_s> Take(int id) const;  // the same for who reads each one once: nothing is kept
    // Entities may refer to each other so that following them never ends: from some amount of text on Take answers nothing.
    bool IsExhausted() const { return taken > mostTaken; }
    size_t CountMissing() const { return missing; }                     // of what was asked for and isn't in the file, in all
    std::span<const int> OfType(std::string_view upperCaseName) const;  // in the order of the file
    std::vector<std::string_view> GetTypes() const;                     // that occur, by name
    const Header_s& GetHeader() const { return header; }

private:
    struct Place_s {
        size_t begin, end;
    };
    std::shared_ptr<const std::string> content;
    Header_s header;
    std::map<int, Place_s> places;
    std::map<std::string, std::vector<int>, std::less<>> types;
    mutable std::map<int, std::optional<Entity_s>> entities;
    size_t mostTaken = 0;
    mutable size_t taken = 0, missing = 0;
};

class Writer_c {  // beside the target; Close puts the whole file in its place
public:
    Writer_c(const std::string& path, const std::string& schema, Header_s header);
    ~Writer_c();  // without Close nothing is left
    Writer_c(const Writer_c&) = delete;
    Writer_c& operator=(const Writer_c&) = delete;
    int Add(std::string_view type, std::initializer_list<Value_s> values) { return Add(type, std::span(values.begin(), values.size())); }
    int Add(std::string_view type, std::span<const Value_s>);                                   // its number
    int AddComplex(std::initializer_list<std::pair<const char*, std::vector<Value_s>>> parts);  // in the order of their names
    bool Close();

private:
    void Write(const Value_s&);
    std::string path, text;
    int last = 0;
};

}  // namespace step
