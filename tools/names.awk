# Reads C++ files, headers first. Prints types that the linker could silently merge with a type of the same name in
# another file: types that are defined twice, and types of a .cpp file that no header declares, but that are outside of
# `namespace { }`.
FNR == 1 {
    depth = in_body = in_text = 0
}

# R"( … )" contains another language, so it is skipped.
in_text {
    in_text = !/\)"/
    next
}
/R"\(/ && !/R"\(.*\)"/ {
    in_text = 1
    next
}

/^\{$/ { in_body = 1 }
/^}$/ {
    if (in_body)
        in_body = 0
    else
        depth--
}
/^namespace .*\{$/ {
    space[++depth] = $2
    next
}

/^(template <.*> )?(class|struct|union|enum) / {
    line = $0
    sub(/^template <.*> /, "", line)
    sub(/^(enum class|class|struct|union|enum) /, "", line)
    if (!match(line, /^[A-Za-z_0-9]+/))
        next
    name = substr(line, 1, RLENGTH)
    rest = substr(line, RLENGTH + 1)
    for (i = depth; i > 0; i--)
        name = space[i] "::" name
    if (rest == ";")
        is_promised[name] = is_promised[name] || FILENAME ~ /\.h$/
    if (name ~ /\{::/ || rest !~ /^( final)?( :| \{|$)/)
        next
    if (name in home)
        printf "%s is defined in %s and in %s\n", name, home[name], FILENAME
    else if (FILENAME ~ /\.cpp$/ && !is_promised[name])
        printf "%s:%d: %s belongs into namespace { }\n", FILENAME, FNR, name
    home[name] = FILENAME
}
