# Generates the commentator's spoken lines during the build, into the programs' assets, and installs them. A recording
# NAME.ogg beside the lines replaces the generated one.

find_program(ESPEAK espeak-ng)
if(NOT (ESPEAK AND TARGET ludo-loudness))
    message(WARNING "Nobody will comment on matches: packages.txt tells the packages that speak.")
    return()
endif()

set(lines ${PROJECT_SOURCE_DIR}/assets/audio/commentary/lines.txt)
set(speaker ${PROJECT_SOURCE_DIR}/tools/speak_lines.sh)
set(place ${LUDO_OUTPUT}/bin/assets/audio/commentary)
set(spoken ${CMAKE_CURRENT_BINARY_DIR}/voices.spoken)
file(GLOB recordings CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/audio/commentary/*.ogg)
add_custom_command(OUTPUT ${spoken}
    COMMAND ${speaker} ${lines} ${place} $<TARGET_FILE:ludo-loudness>
    COMMAND ${CMAKE_COMMAND} -E touch ${spoken}
    DEPENDS ${lines} ${speaker} ${recordings} ludo-loudness VERBATIM)
add_custom_target(voices ALL DEPENDS ${spoken})
add_dependencies(ludo voices)
install(DIRECTORY ${place} DESTINATION share/ludo/assets/audio)
