# Renders the scores of assets/music and assets/sounds with sampled instruments, into the programs' assets, and installs
# them. If a score has several tunes, the second becomes NAME_2.ogg, and so on.

find_program(ABC2MIDI abc2midi)
find_program(FLUIDSYNTH fluidsynth)
find_program(SOX sox)
find_file(INSTRUMENTS NAMES MuseScore_General_Lite.sf3 MuseScore_General.sf3 PATHS /usr/share/sounds/sf3)
pkg_check_modules(METER IMPORTED_TARGET libebur128 sndfile)
if(NOT (ABC2MIDI AND FLUIDSYNTH AND SOX AND INSTRUMENTS AND METER_FOUND))
    message(WARNING "The game will be silent: packages.txt tells the packages that play its music and sounds.")
    return()
endif()

program(ludo-loudness FILES ${PROJECT_SOURCE_DIR}/tools/loudness/*.cpp USES PkgConfig::METER)
program(ludo-touch FILES ${PROJECT_SOURCE_DIR}/tools/touch/*.cpp)

set(player ${PROJECT_SOURCE_DIR}/tools/play_score.sh)
foreach(kind music sounds)
    set(place ${LUDO_OUTPUT}/bin/assets/${kind})
    file(GLOB scores CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/${kind}/*.abc)
    set(played "")
    foreach(score ${scores})
        cmake_path(GET score STEM name)
        file(STRINGS ${score} tunes REGEX "^X:")
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${score})
        foreach(tune ${tunes})
            string(REPLACE "X:" "" tune ${tune})
            set(file ${place}/${name}_${tune}.ogg)
            if(tune EQUAL 1)
                set(file ${place}/${name}.ogg)
            endif()
            add_custom_command(OUTPUT ${file}
                COMMAND ${player} ${score} ${tune} ${file} ${INSTRUMENTS}
                    $<TARGET_FILE:ludo-loudness> $<TARGET_FILE:ludo-touch>
                DEPENDS ${score} ${player} ludo-loudness ludo-touch VERBATIM)
            list(APPEND played ${file})
        endforeach()
    endforeach()
    add_custom_target(${kind} DEPENDS ${played})
    add_dependencies(ludo ${kind})
    install(FILES ${played} DESTINATION share/ludo/assets/${kind})
endforeach()

install(FILES /usr/share/doc/musescore-general-soundfont-small/copyright DESTINATION share/ludo/licences
    RENAME instruments.txt OPTIONAL)
