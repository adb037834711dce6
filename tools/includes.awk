# Reads the "module(NAME USES …)" lines of all modules, then includes as git grep prints them. Prints the includes of
# files from modules that the including module doesn't use, not even indirectly.
BEGIN { FS = "[() /:\"]+" }

function reaches(from, to,    modules, i)
{
    if (from == to)
        return 1
    for (i = split(uses[from], modules, " "); i > 0; i--)
        if (reaches(modules[i], to))
            return 1
    return 0
}

$1 == "module" {
    for (i = 4; i <= NF; i++)
        uses[$2] = uses[$2] " " $i
    next
}

{
    from = $1 "_" ($1 == "game" ? $3 : $2) # the game's modules are grouped in layers
    to = ($(NF - 2) == "game" ? "game" : $(NF - 1)) "_" $NF
    if (!((from, to) in known))
        known[from, to] = reaches(from, to)
    if (!known[from, to])
        print
}
