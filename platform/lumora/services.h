/*
 * Declares the abstract interfaces through which the kit reaches memory, text, output, timing and
 * tables of its host. Two of them, IDxCRT and IDxTabraDb, are handed to initializeLumora; strings,
 * vectors, streams, timers and inspectors come from the create methods of IDxCRT. Program and
 * library are built apart and share only the headers, so the order and signatures of the virtual
 * methods are a binary contract: adding, moving or changing one requires both sides to be rebuilt
 * together.
 */
#pragma once

// The services that the system gives the rendering kit when it initialises it. The kit itself calls only printf, printfLevel,
// breakpoint, readCounter and counterSeconds.

#include <cstddef>
#include <cstdint>

// The vector knows only the size of an element, so this object does the typed work on untyped
// addresses. As the first elements lie inside it, it must outlive the vector and stay where it is.
// The 1024 bytes hold 64 elements of 16 bytes, or 42 of 24.
struct IDxAutoVectorCB {  // the creator's element handler, with the storage of the first elements
    virtual ~IDxAutoVectorCB() = default;
    virtual void construct(void* element) = 0;
    virtual void destruct(void* element) = 0;
    virtual int assign(void* element, const void* source) = 0;
    alignas(16) unsigned char inlineStorage[1024] = {};
};

struct IDxAutoVector {
    virtual ~IDxAutoVector() = default;
    virtual void clear() = 0;
    virtual int pushBack(const void* source, const char* file, int line) = 0;
    virtual int size() = 0;
    // The address is untyped, so the caller's cast must match the element type that the vector was
    // created for.
    virtual void* at(int index) = 0;
    virtual bool erase(int index) = 0;
};

struct IDxString {
    virtual ~IDxString() = default;
    virtual IDxString* clone() = 0;
    virtual void release() = 0;
    virtual void set(const char* text, int length, const char* file, int line) = 0;  // length -1: up to the terminator
    virtual void assign(IDxString*) = 0;
    virtual void append(const char* text, int length, const char* file, int line) = 0;
    virtual void appendString(IDxString*) = 0;
    virtual void appendInt(int value) = 0;
    virtual bool equalsBytes(int length, const char* bytes) = 0;
    virtual bool equals(IDxString*) = 0;
    virtual int length() = 0;
    virtual int copyTo(int maximum, char* destination) = 0;
};

struct IDxOutputStream {
    virtual ~IDxOutputStream() = default;
    // Success is the negative value here, so the usual test for a result below zero would take it
    // for a failure. A 0 does not tell an open file from one that cannot be created.
    virtual int open(const char* fileName) = 0;  // -1 when the file was created, 0 when it is open already or cannot be
    virtual int write(const void* bytes, int length) = 0;
    virtual int close() = 0;
};

struct IDxHiFreqTimer {
    virtual ~IDxHiFreqTimer() = default;
    virtual void reset() = 0;
    virtual void start() = 0;
    virtual void stop() = 0;
    virtual double elapsed() = 0;
    virtual void release() = 0;
};

struct IDxRuntimeMemInspector {
    virtual ~IDxRuntimeMemInspector() = default;
    virtual void setTitle(const char*) = 0;
    virtual void report() = 0;
};

struct IDxCRT {
    virtual ~IDxCRT() = default;
    virtual void* malloc(size_t size, int kind, const char* file, int line) = 0;
    virtual void* realloc(void* block, size_t size, int kind, const char* file, int line) = 0;
    // Asks for the kind again, so the caller has to remember it along with the block.
    virtual void free(void* block, int kind, const char* file, int line) = 0;
    virtual void* mallocSecondary(size_t size, int kind, const char* file, int line) = 0;
    virtual void freeSecondary(void* block, int kind, const char* file, int line) = 0;
    virtual size_t strlen(const char*) = 0;
    virtual char* strncpy(char* destination, const char* source, size_t count) = 0;
    virtual const char* strstr(const char* text, const char* part) = 0;
    virtual int snprintf(char* buffer, size_t size, const char* format, ...) = 0;
    virtual IDxString* createString(const char* text, int length, const char* file, int line) = 0;
    virtual IDxString* createEmptyString() = 0;
    virtual IDxAutoVector* createAutoVector(IDxAutoVectorCB*, int elementSize) = 0;
    virtual void destroyObject(void* object) = 0;  // any object that this service made; null is harmless
    // Takes a plain function pointer, so a lambda with captures does not fit; what the comparison
    // needs must be in the elements or in static data.
    virtual void qsort(void* base, size_t count, size_t size, int (*compare)(const void*, const void*)) = 0;
    // The variable arguments are not checked against the format by this declaration. Pass only
    // plain values, such as the c_str() of a std::string and never the string itself.
    virtual void printf(const char* format, ...) = 0;
    virtual void printfLevel(int level, const char* format, ...) = 0;
    virtual void breakpoint(const char* file, int line) = 0;  // reports a broken contract and goes on
    // The raw value has no unit of its own: read it before and after the work and give both to
    // counterSeconds, the earlier first.
    virtual void readCounter(int64_t* value) = 0;
    virtual double counterSeconds(int64_t start, int64_t end) = 0;
    virtual IDxOutputStream* createOutputStream() = 0;
    virtual IDxRuntimeMemInspector* createMemInspector() = 0;
    virtual void destroyMemInspector(IDxRuntimeMemInspector*) = 0;
    virtual IDxHiFreqTimer* createHiFreqTimer() = 0;
    // The text comes with its length, so a listener should go by that and not count on a
    // terminator.
    virtual void setOutputCallback(void (*)(int length, const char* text)) = 0;
};

// Tables, indexes and cursors are all void*, so the compiler does not notice when one is passed
// for another. Rows go in through the table, while select, update and delete_ work through an
// index. The underscore is there because delete is a keyword.
struct IDxTabraDb {  // each operation is the one of the fast-table library with the same name; handles and rows are its own
    virtual ~IDxTabraDb() = default;
    virtual int alignfield(int type, int size, int offset) = 0;
    virtual void* createtable(const void* parameters, const void* fields, const char* file, int line) = 0;
    virtual int cleartable(void* table) = 0;
    virtual int droptable(void* table) = 0;
    virtual void* createindex(void* table, const void* description, const int* columns, const char* file, int line) = 0;
    virtual int dropindex(void* index) = 0;
    virtual int insert(void* table, const void* row) = 0;
    virtual int select(void* index, void* row) = 0;
    virtual int update(void* index, const void* row) = 0;
    virtual int delete_(void* index, const void* row) = 0;
    virtual void* opencursor_all(void* table, const char* file, int line) = 0;
    virtual void* opencursor(void* index, const void* from, const void* to, const char* file, int line) = 0;
    virtual int fetch(void* cursor, void* row) = 0;
    virtual int updatecurrent(void* cursor, const void* row) = 0;
    virtual int deletecurrent(void* cursor) = 0;
    virtual int closecursor(void* cursor) = 0;
};
