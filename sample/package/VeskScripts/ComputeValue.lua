-- The space of the formulas. The game adds their files from luaFunction/ by itself.
function main() end
