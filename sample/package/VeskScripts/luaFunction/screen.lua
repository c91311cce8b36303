-- Short forms for building a screen. Places are pixels from the lower left of the 960 x 640 design and
-- mean the middle of a widget; the game counts in thousandths. A widget that is given a `parent` stands on that
-- one: its place counts from the parent's lower left, and it goes when the parent goes.
--
-- Every call with a delay in front is a command: the game carries it out with the next frame, in the
-- order of the calls. A widget is known by its name, and a new one replaces the old one of that name.

-- A text by its name in the tables. What has no text shows as it is, and of an unknown error its number.
function Text(name, ...)
    local text = GetClientShow(name, {...})
    if text ~= "" then
        return text
    end
    local number = name:match("^unknown_error_(.+)")
    return number and Text("unknown_error", number) or name
end

-- A tap in the frame in which the connection is lost still sends its message. So what belongs to the game opens only
-- while the player is in it: the key of the server, from the list of servers, goes with the connection.
function IsLoggedIn() return GetCurrentServerLoginKey() ~= "" end
function IsInCity() return IsLoggedIn() and GetUIObjectIsExist("city") end

function Place(name, x, y)
    SetUINodePos(0, name, x * 1000, y * 1000)
end

function Scale(name, percent)
    SetScale(0, name, 0, percent)
    SetScale(0, name, 1, percent)
end

-- Takes the old screen away and shows a picture that fills the window, whatever its shape.
function NewScreen(background)
    RemoveUINode(0, "ui", false)
    local name = Picture(background, 480, 320)
    local percent = math.max(100, 100 * GetFrameRelativeWidth() // GetPictureWideHeight(background, 0) + 1,
                             100 * GetFrameRelativeHeight() // GetPictureWideHeight(background, 1) + 1)
    Scale(name, percent)
end

-- The picture ui/STYLE.png. Answers the name of the widget.
function Picture(style, x, y, parent)
    local name = (parent or "") .. style .. x .. "," .. y
    CreateUINodeSpriteByResourceTag(0, name, parent or "ui", style)
    Place(name, x, y)
    return name
end

-- Each text stands in a box that has room for two lines, at its left (align 0) or in its middle (1).
local function text(name, parent, words, size, color, width, align)
    CreateUINodeLabelByConfig(0, name, parent, words, "plain", size, false)
    SetLabelColor(0, name, color)
    SetLabelSize(0, name, width * 1000, 60 * 1000)
    setAlignment(0, name, 0, align)
    setAlignment(0, name, 1, 1)
end

function Label(name, words, size, color, x, y, parent)
    text(name, parent or "ui", words, size, color, 360, 1)
    Place(name, x, y)
end

-- The same, but x is its left end.
function LeftLabel(name, words, size, color, x, y, parent)
    text(name, parent or "ui", words, size, color, 360, 0)
    SetAnchorPoint(0, name, 0, 50)
    Place(name, x, y)
end

-- The events of a screen's widgets, as many as it takes. One that two screens had would set off both.
function Clicks(screen)
    local events = {}
    for i = 1, 99 do
        events[i] = 100 * screen + i
    end
    return table.unpack(events)
end

-- A click raises the UI event with the number `event`, one of Clicks().
function Button(name, style, words, size, color, event, x, y, parent)
    CreateUINodeButtonByResourceTag(0, name, parent or "ui", style, "", "plain", size)
    SetUINodeEventId(0, name, 0, event)
    Place(name, x, y)
    -- The text stands on the button, so it moves with it. The lower edge of the picture is its shadow.
    local width, height = GetPictureWideHeight(style, 0) // 1000, GetPictureWideHeight(style, 1) // 1000
    text(name .. " text", name, words, size, color, width, 1)
    Place(name .. " text", width // 2, height // 2 + 2)
end

GOLD, GRAIN = 1, 2 -- funds

-- The player's funds, at the upper edge. city_screen.lua keeps them current on every screen.
function FundsBar()
    Picture("funds", 540, 592)
    LeftLabel("gold", tostring(getFundValue(GOLD)), 22, "gold", 442, 592)
    LeftLabel("grain", tostring(getFundValue(GRAIN)), 22, "white", 594, 592)
end

-- A field to type into, with its title above. A script with fields calls ListenToFields() in its main().
function Field(name, title, words, longest, x, y)
    LeftLabel(name .. " title", title, 18, "soft", x - 166, y + 40)
    CreateUINodeSpriteByResourceTag(0, name .. " frame", "ui", "field")
    Place(name .. " frame", x, y)
    CreateInputLabel(0, name, "ui", "plain", 22, 308 * 1000, 50 * 1000)
    SetInputLabelLimit(0, name, longest)
    SetLabelText(0, name, words)
    SetAnchorPoint(0, name, 50, 50)
    Place(name, x, y)
    SetUINodeEventId(0, name, 9, FIELD_BEGINS)
    SetUINodeEventId(0, name, 10, FIELD_ENDS)
end

FIELD_BEGINS, FIELD_ENDS = 1, 2 -- events of fields

function ListenToFields()
    TriggerRegisterUIObjectMouseEventEvent("FieldBegins", "field begins", FIELD_BEGINS)
    TriggerRegisterUIObjectMouseEventEvent("FieldEnds", "field ends", FIELD_ENDS)
end

-- The field in use glows. It would take every touch, so all other widgets are asked before it.
function FieldBegins_Conditions() return true end
function FieldBegins_Actions()
    local name = GetCurCustomMouseUINode()
    SetButtonImage(0, name .. " frame", "field_in_use")
    SetButtonAnswerPriority(0, name, 1)
end

function FieldEnds_Conditions() return true end
function FieldEnds_Actions()
    local name = GetCurCustomMouseUINode()
    SetButtonImage(0, name .. " frame", "field")
    SetButtonAnswerPriority(0, name, 0)
end
