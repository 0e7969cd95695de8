#!/usr/bin/env bash
# Lets a monkey play the real client against the real service, 500 steps a seed, and prints what failed and what was reached.
# "./monkey 1 500" plays those seeds on all cores, "./monkey 1 500 3" on three, and "./monkey 17" repeats one.
set -euo pipefail
cd "$(dirname "$0")"
. tools/machine.sh

need_dotnet
build tests/Scenarios Scenarios

# Every seed copies the content and commits a few hundred times, which is far quicker in memory.
[ ! -w /dev/shm ] || export TMPDIR=/dev/shm

first=${1:-1}
exec dotnet build/bin/Scenarios/any/Orvane.Scenarios.dll "$first" "${2:-$first}" "${3:-$(getconf _NPROCESSORS_ONLN)}"
