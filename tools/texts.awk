# Reads the translations of all rooms into one language and prints each text that has two: they become one catalogue, in
# which a text has one translation everywhere. Those that must differ are told apart by `msgctxt`, see tr_context. Also
# prints each line that the game can't read.
function keep(    key)
{
    key = text["msgctxt"] "\4" text["msgid"]
    if (text["msgid"] != "" && text["msgstr"] != "") {
        if (key in home && translation[key] != text["msgstr"])
            printf "\"%s\" is \"%s\" in %s and \"%s\" in %s\n",
                text["msgid"], translation[key], home[key], text["msgstr"], file
        translation[key] = text["msgstr"]
        home[key] = file
    }
    split("", text)
}

/^#/ || /^$/ { next }
!/^(msg(ctxt|id|str) )?"([^"\\]|\\.)*"$/ { printf "%s:%d is no line of a catalogue: %s\n", FILENAME, FNR, $0 }
/^msgctxt/ || (/^msgid/ && field != "msgctxt") { keep() }
/^msg/ { field = $1 }
match($0, /".*"/) {
    text[field] = text[field] substr($0, RSTART + 1, RLENGTH - 2)
    file = FILENAME
}
END { keep() }
