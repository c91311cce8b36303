// The fragment shaders of the widgets, by name. Each links itself again after a lost GL context. One that
// fails at that is reported and leaves the pool, and its widgets are drawn plain.
#pragma once

#include "engine/gpu/program.h"
#include "framework/service/service.h"

#include <map>

class ZelShaderProgramPool : public Kelm::Singleton<ZelShaderProgramPool> {
public:
    // False: the name is taken, or the text is broken. See engine::Program for what it may use.
    bool registerShader(const std::string& name, std::string source, std::vector<std::string> uniformNames);
    bool unregisterShader(const std::string& name);                         // false: unknown
    engine::Ref<engine::Program> findShader(const std::string& name) const; // null: unknown

private:
    std::map<std::string, engine::Ref<engine::Program>> programs;
};
