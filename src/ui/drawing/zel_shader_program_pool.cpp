#include "ui/drawing/zel_shader_program_pool.h"

#include "engine/base/log.h"
#include "engine/gpu/gpu.h"
#include "framework/log/log.h"
#include "framework/service/check_run_time.h"

bool ZelShaderProgramPool::registerShader(const std::string& name, std::string source,
                                          std::vector<std::string> uniformNames) {
    if (programs.contains(name))
        return false;
    const Kelm::CheckRunTime check("ZelShaderProgramPool", __FILE__, __LINE__, 5);
    auto program = engine::make<engine::Program>(std::move(source), std::move(uniformNames));
    const engine::Gpu* gpu = engine::Gpu::find();
    if (gpu && gpu->serial() && !program->ready()) { // without a context it links later
        Kelm::Log::logerror_f("ZelShaderProgramPool Register Failed:%s", name.c_str());
        engine::logFault("RegisterShader Failed");
        return false;
    }
    program->onBroken = [name](engine::Program& broken) { // whoever draws with it holds it
        engine::logFault("RefreshRegister Failed");
        if (exists() && getInstance().findShader(name).get() == &broken)
            getInstance().unregisterShader(name);
    };
    programs.emplace(name, std::move(program));
    return true;
}

bool ZelShaderProgramPool::unregisterShader(const std::string& name) { return programs.erase(name) > 0; }

engine::Ref<engine::Program> ZelShaderProgramPool::findShader(const std::string& name) const {
    const auto found = programs.find(name);
    return found == programs.end() ? nullptr : found->second;
}
