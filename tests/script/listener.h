// How test scripts hear events; in Lua, and the first text of such a script.
//
//     listen("EvFundUpdate", {1}, function() … end)   runs the function at each such event from then on
//     hear("EvFundUpdate", 1)                         calls Note("EvFundUpdate(1) "), which is the test's own
//     hear("EvFundUpdate", 1, function() … end)       runs the function after that
#pragma once

#include <string>

inline const std::string listener = R"lua(
    local count = 0
    function listen(event, keys, act)
        count = count + 1
        local trigger = "t" .. count
        _G[trigger .. "_Conditions"] = function() return true end
        _G[trigger .. "_Actions"] = act
        _G["TriggerRegister" .. event .. "Event"](trigger, "e" .. count, table.unpack(keys))
    end
    function hear(event, ...)
        local keys, texts = {...}, {}
        local act = type(keys[#keys]) == "function" and table.remove(keys)
        for i, key in ipairs(keys) do texts[i] = tostring(key) end
        listen(event, keys, function()
            Note(event .. "(" .. table.concat(texts, ",") .. ") ")
            if act then act() end
        end)
    end
)lua";
