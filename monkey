#!/usr/bin/env bash
# Plays the real game at random, 500 steps for each seed, and prints what failed and which screens were reached.
# "./monkey 1 500" plays seeds 1 to 500 on all cores, "./monkey 1 500 3" on three cores, and "./monkey 17" repeats seed 17.
set -euo pipefail
cd "$(dirname "$0")"
. tools/machine.sh

need_dotnet
build tests/Scenarios Scenarios

# Each seed copies the content and writes to its database hundreds of times. That is much faster in memory than on a disk.
[ ! -w /dev/shm ] || export TMPDIR=/dev/shm

first=${1:-1}
exec dotnet build/bin/Scenarios/any/Orvane.Scenarios.dll "$first" "${2:-$first}" "${3:-$(getconf _NPROCESSORS_ONLN)}"
