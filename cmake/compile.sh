#!/usr/bin/env bash
# The compiler's launcher: ccache, made to work from any folder and with precompiled headers. Those differ from one build
# to the next, so they are always compiled, and ccache compares the text they were made from (the file with ".sum").
root=$1
shift
for argument; do
    if [[ $argument == *.gch ]]; then
        "$@" && "${@/"$argument"/-}" -E -P | sha256sum > "$argument.sum"
        exit
    fi
done
export CCACHE_BASEDIR=$root CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
exec ccache "$@"
