#pragma once

// How far the subdivision of reference models has come. Each model is gone through twice; that takes the first 80 %.

class rmReferenceObjectSubdivideProgressCallback_c {
public:
    enum Count_e { Models = 1, ObjectsOfFirstPass, ObjectsOfSecondPass };
    enum Event_e { FirstPassObject = 1, FirstPassDone, SecondPassObject, SecondPassDone, AllSubdivided, ModelCommitted, Finished };

    virtual ~rmReferenceObjectSubdivideProgressCallback_c() = default;
    virtual void Start() = 0;
    virtual void SetCount(const int& kind, int count) = 0;
    virtual void Step(const int& event) = 0;
};

class diaReferenceModelSubdivideProgressDialog_ci : public rmReferenceObjectSubdivideProgressCallback_c {  // shown from Start to its end
public:
    ~diaReferenceModelSubdivideProgressDialog_ci() override;
    void Start() override;
    void SetCount(const int& kind, int count) override;
    void Step(const int& event) override;
    int Position() const { return position; }  // percent; it never goes back

private:
    struct Pass_s {
        int objects = 1, sinceLastStep = 0;
    };
    void CountObject(Pass_s&);
    void Advance();
    void MoveTo(int percent);

    int models = 1, position = 0;
    Pass_s first, second;
    bool isShown = false;
};
