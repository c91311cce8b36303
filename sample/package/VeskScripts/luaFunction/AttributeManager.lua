-- The formulas of attributes. The tables say which one holds for each attribute of a card, and with which
-- parameters. The game asks whenever a script wants to know an attribute.
local formulas = {
    -- From a first value, by so many percent of it with each level.
    [1] = function(level, first, percent)
        return first * (100 + percent * (level - 1)) // 100
    end,
}

function __attribute_functions_execute(formula, level, parameters)
    return formulas[formula](level, table.unpack(parameters))
end
