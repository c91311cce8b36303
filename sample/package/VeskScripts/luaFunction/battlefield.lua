-- What the scripts of the battle share.

-- Effects: battle.lua plays them, battle_effects.lua shows them. The skills of the tables name the first three.
STRIKE, SHOOT, CAST = 1, 2, 3
LINE_UP, NEW_TURN, WOUND, FALL, FINISH = 4, 5, 6, 7, 8

-- The pixels of a cell of the field.
function CellPlace(column, row)
    return conversionFactPos(column, row, 0) // 1000, conversionFactPos(column, row, 1) // 1000
end

-- A spot on the widget "battlefield", and on it the armature NAME .. " figure". Who stands lower is in front.
function Fighter(name, model, isOwn, x, y)
    CreateDrawNode(0, name, "battlefield")
    Place(name, x, y)
    SetPosZ(0, name, 640 - y)
    CreateCompetitionUnit(0, name .. " figure", name, model)
    SetScale(0, name .. " figure", 0, isOwn and 100 or -100)
    PlayTo(0, name .. " figure", "idle", true)
end
