-- Short forms for building a screen. Places are pixels from the lower left of the 960 x 640 design and
-- mean the middle of a widget; the game counts in thousandths.
--
-- Every call with a delay in front is a command: the game carries it out with the next frame, in the
-- order of the calls. A widget is known by its name, and a new one replaces the old one of that name.

-- A text by its name in the tables. An error without a text shows its name.
function Text(name, ...)
    local text = GetClientShow(name, {...})
    return text ~= "" and text or name
end

function Place(name, x, y)
    SetUINodePos(0, name, x * 1000, y * 1000)
end

-- Takes the old screen away and shows a picture that fills the window.
function NewScreen(background)
    RemoveUINode(0, "ui", false)
    Picture(background, 480, 320)
end

-- The picture ui/STYLE.png
function Picture(style, x, y)
    CreateUINodeSpriteByResourceTag(0, style .. x .. "," .. y, "ui", style)
    Place(style .. x .. "," .. y, x, y)
end

function Label(name, text, size, color, x, y)
    CreateUINodeLabelByConfig(0, name, "ui", text, "plain", size, false)
    SetLabelColor(0, name, color)
    Place(name, x, y)
end

-- The same, but x is its left end.
function LeftLabel(name, text, size, color, x, y)
    Label(name, text, size, color, x, y)
    SetAnchorPoint(0, name, 0, 50)
end

-- A click raises the UI event with the number `event`.
function Button(name, style, text, size, color, event, x, y)
    CreateUINodeButtonByResourceTag(0, name, "ui", style, "", "plain", size)
    SetUINodeEventId(0, name, 0, event)
    Place(name, x, y)
    -- The text stands on the button, so it moves with it.
    CreateUINodeLabelByConfig(0, name .. " text", name, text, "plain", size, false)
    SetLabelColor(0, name .. " text", color)
    SetUINodePos(0, name .. " text", GetPictureWideHeight(style, 0) // 2, GetPictureWideHeight(style, 1) // 2)
end

-- A field to type into, with its title above.
function Field(name, title, text, longest, x, y)
    LeftLabel(name .. " title", title, 18, "soft", x - 166, y + 40)
    Picture("field", x, y)
    CreateInputLabel(0, name, "ui", "plain", 22, 312000, 50000)
    SetInputLabelLimit(0, name, longest)
    SetLabelText(0, name, text)
    SetAnchorPoint(0, name, 50, 50)
    Place(name, x, y)
end
