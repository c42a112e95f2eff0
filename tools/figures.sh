# What the scripts of `./test --speed` share. They read it with `source`, from the top of the tree.
build=${BUILD:-build}
export LC_ALL=C.UTF-8  # numbers with a point, wherever the machine stands

# figure NAME VALUE TARGET NOTE prints a line; VALUE may be a quotient, "120 / 50".
figure() {
    awk -v name="$1" -v target="$3" -v note="$4" "BEGIN { value = $2"'
        printf "%-64s %6.3g  target %5.4g  %-5s  (%s)\n", name, value, target, value <= target ? "ok" : "short", note }'
}

# measure STEPS plays them, and prints what they have measured, a line each.
measure() {
    local folder=$build/$(basename "$0")
    mkdir -p "$folder"
    "$build/morvik" --do "$1" --pictures "$folder" >"$folder/log.txt" 2>&1 || { tail -20 "$folder/log.txt" >&2; exit 1; }
    sed -n 's/.*Measured: //p' "$folder/log.txt"
}

# The microseconds in which Dear ImGui builds 2,000 graphics.
peer_frame() {
    "$build/bench" --benchmark_filter="still graphics" | sed -E 's/.* : ([0-9.]+) (us|ms)\)$/\1 \2/' |
        awk '{ print $1 * ($2 == "ms" ? 1000 : 1) }'
}

# The milliseconds of processor time that a command takes, the median of nine runs: a busy machine only adds to the rest.
median_time() {
    local TIMEFORMAT='%U %S'
    for _ in $(seq 9); do
        { time "$@" >/dev/null 2>&1; } 2>&1 | awk '{ printf "%d\n", ($1 + $2) * 1000 }'
    done | sort -n | sed -n 5p
}
