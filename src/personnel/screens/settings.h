// "Konfigurace - Řízení pracovních poměrů": how requests go on, what positions fix, and what the free texts are called.
#pragma once
#include "forms/modal_form.h"

class TfrmPerConfigRPP final : public TfwModalForm {
public:
    TfrmPerConfigRPP();
    void Save();
};
