#pragma once

// What stands behind the dialog kit's format callbacks: a callback makes a formatter of the right kind, lets it run, and drops it.

class kitFormatter_i {
public:
    virtual ~kitFormatter_i() = default;
    virtual const void* Format(int callbackType) = 0;  // what the kit gets back: a text, the address of a number, or null

protected:
    virtual const void* AcceptValue() = 0;  // type 3: a typed text, perhaps corrected
    virtual const void* ParseValue() = 0;   // type 2: text to value
    virtual const void* FormatValue() = 0;  // type 1: value to text
};

class kitFormatter_c : public kitFormatter_i {
public:
    kitFormatter_c(const char* dialog, const char* field, const void* value, const char* typeName)
        : dialog(dialog), field(field), value(value), typeName(typeName) {}
    const void* Format(int callbackType) override;

protected:
    const void* AcceptValue() override { return nullptr; }
    const void* ParseValue() override { return nullptr; }
    const void* FormatValue() override { return nullptr; }

    const char *dialog, *field;
    const void* value;  // a text or the address of a number
    const char* typeName;
};
