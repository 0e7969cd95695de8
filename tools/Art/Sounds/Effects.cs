/*
 * Builds the game's sound effects from synthesised signals and hands them out as a stream of path,
 * level and sound. The recipes in the five groups joined by All layer small building blocks, such
 * as Wood, Thud or Whoosh, through With, which takes a signal, its gain and often a start time in
 * seconds. Nearly all blocks end in Peak(1), so these gains compare like with like, whatever
 * happened inside a block. With and the filters change the signal they are called on, so a signal
 * that is needed twice has to be copied first. Chance comes only from fixed seeds, so a recipe
 * draws the same numbers on each run.
 */
using static Orvane.Art.Sounds.Instruments;
using static Orvane.Art.Sounds.Signal;

namespace Orvane.Art.Sounds;

/// <summary>
/// One recipe a sound, with the peak level it is brought to. What is heard most often is shortest and softest.
/// </summary>
internal static class Effects
{
    /// <summary>
    /// Calling this already renders the three groups that are written as collections: Interface,
    /// Skills and Onlookers. Blows and Voices are iterators, so their sounds are made one by one
    /// during enumeration, and made again if the result is enumerated twice.
    /// </summary>
    public static IEnumerable<(string Path, float Level, Signal Sound)> All() =>
        Interface().Concat(Blows()).Concat(Skills()).Concat(Voices()).Concat(Onlookers());

    // All chimes are in D major, so that those that overlap agree.
    private static IEnumerable<(string, float, Signal)> Interface() =>
        [
            ("ui/ui_tap", 0.26f, Wood(880)),
            ("ui/ui_tab", 0.26f, Wood(660).With(Whoosh(0.09f, 1500, 2600), 0.25f)),
            ("ui/ui_toggle", 0.26f, Wood(740).With(Wood(1109), 0.8f, 0.045)),
            ("ui/ui_confirm", 0.32f, Chimes("A5 D6", 0.06f, 0.4f).With(Wood(587), 0.6f)),
            ("ui/ui_cancel", 0.26f, Wood(587).With(Wood(440), 0.9f, 0.07)),
            ("ui/ui_open", 0.2f, Whoosh(0.18f, 500, 1700).With(Chimes("D5", 0, 0.3f), 0.45f, 0.08)),
            ("ui/ui_close", 0.17f, Whoosh(0.14f, 1400, 450)),
            ("ui/ui_error", 0.32f, Horn(196, 0.07f).With(Horn(165, 0.14f), 1, 0.12)),
            ("ui/ui_notice", 0.32f, Chimes("F#5 A5 D6", 0.09f, 0.8f).InRoom(0.7f)),
            ("ui/melee_notice", 0.42f, Fanfare("A3 D4 A4", 0.13f, 0.35f).With(Drum(73, 0.6f), 0.7f).InRoom(1.1f)),
            (
                "ui/melee_kill",
                0.5f,
                Drum(82, 0.5f).With(Steel(1175, 0.5f), 0.6f).With(Chimes("D6 A6", 0.05f, 0.5f), 0.5f, 0.06).InRoom(0.7f)
            ),
            ("ui/ui_message", 0.26f, Tone(0.12f, 620, 880).Struck(0.008f).With(Chimes("D6", 0, 0.35f), 0.7f, 0.07)),
            (
                "ui/ui_coin",
                0.28f,
                Steel(1976, 0.25f).With(Steel(2349, 0.45f), 1, 0.07).With(Steel(2960, 0.25f), 0.4f, 0.12)
            ),
            (
                "ui/ui_equip",
                0.38f,
                Thud(150, 0.18f).With(Steel(830, 0.25f), 0.5f, 0.03).With(Crackle(0.12f, 3000, 1), 0.3f)
            ),
            ("ui/ui_count", 0.13f, Modes(1760, 0.05f, (1, 1), (2, 0.2f))),
            ("ui/ui_reward", 0.38f, Chimes("D5 F#5 A5 D6", 0.06f, 0.9f).InRoom(0.9f)),
            (
                "ui/ui_reward_high",
                0.55f,
                Fanfare("D4 A4 D5 F#5", 0.02f, 0.8f)
                    .With(Chimes("D5 F#5 A5 D6 F#6 A6 D7", 0.07f, 1.2f), 0.8f)
                    .With(Drum(73, 0.9f), 0.8f)
                    .InRoom(1.4f)
            ),
            ("ui/ui_countdown", 0.42f, Drum(98, 0.35f).With(Chimes("D5", 0, 0.3f), 0.5f).InRoom(0.6f)),
            (
                "ui/ui_fight",
                0.55f,
                Drum(73, 0.8f).With(Fanfare("A3 D4 A4", 0.02f, 0.6f), 0.9f).With(Steel(587, 0.7f), 0.5f).InRoom(1.1f)
            ),
            ("ui/ui_star", 0.4f, Chimes("A5 E6 A6", 0.025f, 0.8f).With(Thud(147, 0.2f), 0.5f).InRoom(0.7f)),
            (
                "ui/ui_levelup",
                0.55f,
                Fanfare("A3 D4 F#4 A4 D5", 0.1f, 0.7f).With(Chimes("D6 F#6 A6 D7", 0.08f, 1.1f), 0.5f, 0.4).InRoom(1.3f)
            ),
            (
                "ui/ui_forge_good",
                0.5f,
                Steel(1175, 0.9f)
                    .With(Thud(130, 0.2f), 0.8f)
                    .With(Chimes("F#5 A5 D6 F#6", 0.07f, 0.9f), 0.7f, 0.25)
                    .InRoom(0.9f)
            ),
            (
                "ui/ui_forge_bad",
                0.45f,
                Steel(415, 0.25f)
                    .With(Thud(90, 0.3f), 1)
                    .With(Crackle(0.4f, 2200, 2), 0.5f, 0.08)
                    .With(Fanfare("F3 D3", 0.22f, 0.3f), 0.5f, 0.3)
            ),
            ("training/lane_hit", 0.34f, Wood(587).With(Chimes("A5", 0, 0.25f), 0.6f)),
            (
                "training/lane_critical",
                0.42f,
                Thud(147, 0.15f).With(Chimes("D6 A6", 0.03f, 0.45f), 0.9f).With(Steel(1175, 0.3f), 0.4f)
            ),
            ("training/lane_miss", 0.26f, Whoosh(0.16f, 900, 350).With(Wood(220), 0.7f)),
            (
                "training/lane_empty",
                0.36f,
                Thud(80, 0.25f).With(Horn(147, 0.14f), 0.7f).With(Crackle(0.2f, 1500, 2), 0.4f)
            ),
            ("training/lane_bonus", 0.34f, Steel(1976, 0.25f).With(Chimes("F#5 A5", 0.05f, 0.4f), 0.8f)),
            (
                "training/lane_bonus_critical",
                0.44f,
                Steel(2349, 0.4f).With(Chimes("D6 F#6 A6 D7", 0.045f, 0.6f), 1).InRoom(0.6f)
            ),
            ("rewards/drop_item", 0.35f, Thud(220, 0.12f).With(Chimes("A5 D6", 0.05f, 0.5f), 0.7f, 0.03)),
            (
                "rewards/chest_open",
                0.45f,
                Growl(0.3f, 70, 130, 900, 0.9f)
                    .With(Wood(220), 1, 0.3)
                    .With(Chimes("D5 A5 D6 F#6", 0.06f, 0.9f), 0.7f, 0.34)
            ),
            (
                "rewards/fury",
                0.6f,
                Drum(55, 1.2f)
                    .With(Drum(55, 1), 0.9f, 0.28)
                    .With(Growl(1.3f, 60, 95, 700, 0.9f), 0.7f, 0.1)
                    .With(Fanfare("D3 A3 D4", 0.14f, 0.9f), 0.8f, 0.3)
                    .InRoom(1.5f)
            ),
            (
                "rewards/victory",
                0.6f,
                Fanfare("A3 D4 F#4 A4", 0.16f, 0.12f)
                    .With(Fanfare("D4 F#4 A4 D5", 0.01f, 1.2f), 1, 0.8)
                    .With(Drum(73, 1), 0.8f, 0.8)
                    .InRoom(1.5f)
            ),
            (
                "rewards/defeat",
                0.45f,
                Fanfare("A3 F3 E3", 0.4f, 0.05f)
                    .With(Fanfare("D3 A2", 0.01f, 1.2f), 1, 1.3)
                    .With(Drum(55, 1.2f), 0.6f, 1.3)
                    .InRoom(1.5f)
            ),
        ];

    /// <summary>
    /// Steps, swings and plain hits come in three takes that differ a little, so that repeated
    /// blows don't sound identical. The heavier and elemental ones exist once.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> Blows()
    {
        // The take number is part of the path and also serves as the seed of the noise, so a
        // further take gets its own grain as well as its own pitch.
        for (int take = 1; take <= 3; take++)
        {
            // Gives 0.95, 1.04 and 1.13 for takes 1 to 3, which puts the thud of a stone step at
            // 114, 124.8 and 135.6 Hz.
            float shift = 0.86f + 0.09f * take;
            // The noise sets in 12 ms after the thud, so the step has two parts instead of one
            // click.
            yield return (
                $"steps/step_stone_{take}",
                0.16f,
                Thud(120 * shift, 0.09f).With(Noise(0.07f, take).Band(1700 * shift).Struck(), 0.55f, 0.012)
            );
            // Here the noise starts together with the thud but lasts twice as long as on stone,
            // and its band sinks from 2600 to 1500 Hz, both times shift.
            yield return (
                $"steps/step_grass_{take}",
                0.13f,
                Thud(90 * shift, 0.1f).With(Noise(0.18f, take).Band(2600 * shift, 1500, 0.8f).Struck(0.02f), 0.6f)
            );
            // Crackle spreads its grains between 0.6 and 1.6 times the given frequency, so take 1
            // covers about 855 to 2280 Hz.
            yield return (
                $"steps/step_snow_{take}",
                0.14f,
                Thud(85 * shift, 0.1f).With(Crackle(0.22f, 1500 * shift, take), 0.9f)
            );
            // The lowest thud of the four grounds and a band that ends at 650 Hz times shift keep
            // this step dull.
            yield return (
                $"steps/step_sand_{take}",
                0.13f,
                Thud(70 * shift, 0.07f).With(Noise(0.13f, take).Band(1100 * shift, 650, 0.7f).Struck(0.012f), 0.7f)
            );
            // No seed is passed here: Whoosh takes its noise from the starting frequency, which
            // shift makes different in each take.
            yield return ($"hits/swing_{take}", 0.3f, Whoosh(0.2f, 2200 * shift, 600 * shift));
            // Impact gets shorter as it gets higher, so take 3 is both the brightest and the
            // briefest: about 0.19 s against 0.23 s for take 1.
            yield return ($"hits/hit_{take}", 0.55f, Impact(130 * shift, take).With(Steel(1300 * shift, 0.12f), 0.2f));
        }

        yield return ("steps/step_heavy", 0.45f, Thud(52, 0.45f).With(Crackle(0.25f, 700, 4), 0.25f));
        // Runs from 1100 down to 220 Hz, half as high at the start as a plain swing and almost
        // twice as long.
        yield return ("hits/swing_heavy", 0.4f, Whoosh(0.36f, 1100, 220));
        // The seeds of Impact carry on from the takes above: 4 to 10 here, then 11 and 12 in
        // Skills. Give a new blow an unused number, or its noise will repeat that of another.
        yield return ("hits/hit_heavy", 0.7f, Impact(72, 4).With(Rumble(0.5f), 0.5f));
        yield return ("hits/hit_critical", 0.7f, Impact(95, 5).With(Steel(1568, 0.5f), 0.45f).InRoom(0.5f));
        yield return ("hits/hit_block", 0.5f, Steel(740, 0.4f).With(Thud(180, 0.1f), 0.7f));
        // From here on, each hit adds the texture of its element to an Impact. The matching cast
        // sound in Skills uses the same helper, so a change to Flames, Shards, Sparks, Bubbles or
        // Moan is heard in both.
        yield return ("hits/hit_fire", 0.55f, Impact(110, 6).With(Flames(0.55f), 0.8f));
        yield return ("hits/hit_ice", 0.5f, Impact(160, 7).With(Shards(0.5f), 0.7f));
        yield return ("hits/hit_thunder", 0.5f, Impact(120, 8).With(Sparks(0.35f), 0.8f));
        yield return ("hits/hit_poison", 0.5f, Impact(140, 9).With(Bubbles(0.45f), 0.7f));
        // This Moan sinks from 220 to 80 Hz, whereas the one in skills/cast_dark rises from 70 to
        // 190 Hz: the cast builds up and the hit lets go.
        yield return ("hits/hit_dark", 0.55f, Impact(90, 10).With(Moan(0.6f, 220, 80), 0.7f));
    }

    /// <summary>
    /// The first signal of a chain has no gain argument, which is why skills/cast_poison lowers its
    /// Whoosh with Gain before the Bubbles join at 1. In skills/arrow, the 0 given to Lute has no
    /// effect, because a plucked note has a fixed length of 1.4 s; Swell and Struck then shape it.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> Skills() =>
        [
            (
                "skills/cast",
                0.4f,
                Whoosh(0.5f, 400, 2800).With(Chimes("D5 A5 E6", 0.1f, 0.6f), 0.5f, 0.15).InRoom(0.8f)
            ),
            ("skills/cast_fire", 0.5f, Whoosh(0.4f, 250, 1200).With(Flames(0.8f), 1, 0.15)),
            ("skills/cast_ice", 0.42f, Whoosh(0.45f, 1500, 5000).With(Shards(0.7f), 1, 0.2).InRoom(0.7f)),
            ("skills/cast_thunder", 0.55f, Sparks(0.4f).With(Rumble(1.1f), 1, 0.1)),
            ("skills/cast_poison", 0.42f, Whoosh(0.6f, 2600, 1300).Gain(0.4f).With(Bubbles(0.8f), 1)),
            ("skills/cast_dark", 0.48f, Moan(0.9f, 70, 190).With(Whoosh(0.8f, 200, 900), 0.5f).InRoom(0.9f)),
            (
                "skills/skill_slam",
                0.75f,
                Impact(58, 11).With(Rumble(1.1f), 0.9f).With(Crackle(0.7f, 1100, 5), 0.35f, 0.05)
            ),
            ("skills/skill_whirl", 0.42f, Whoosh(0.9f, 700, 1500).Tremolo(7, 0.85f)),
            ("skills/skill_dash", 0.42f, Whoosh(0.3f, 500, 3200).With(Steel(2093, 0.4f), 0.3f, 0.18)),
            (
                "skills/power_blow",
                0.7f,
                Impact(50, 12).With(Steel(392, 1.2f), 0.55f).With(Rumble(0.9f), 0.7f).InRoom(0.8f)
            ),
            (
                "skills/power_flurry",
                0.5f,
                Whoosh(0.5f, 900, 3600).Tremolo(13, 0.9f).With(Steel(1568, 0.7f), 0.5f, 0.3).InRoom(0.6f)
            ),
            (
                "skills/power_surge",
                0.5f,
                Moan(0.7f, 160, 520).With(Chimes("A4 E5 A5 C#6", 0.06f, 0.7f), 0.6f, 0.2).InRoom(0.9f)
            ),
            ("skills/dodge", 0.26f, Whoosh(0.26f, 900, 400).With(Thud(110, 0.1f), 0.5f, 0.22)),
            ("skills/arrow", 0.34f, Lute(147, 0).Swell(0.002f, 1.39f).Struck().With(Whoosh(0.2f, 3400, 1500), 0.6f)),
            (
                "skills/heal",
                0.38f,
                Chimes("D5 E5 F#5 A5 B5 D6", 0.07f, 0.9f).With(Strings(587, 0.3f), 0.4f).InRoom(1.1f)
            ),
            (
                "skills/potion",
                0.4f,
                Wood(392).With(Bubbles(0.4f), 0.9f, 0.06).With(Chimes("A5 D6 F#6", 0.06f, 0.5f), 0.5f, 0.2)
            ),
            (
                "skills/spawn",
                0.38f,
                Whoosh(0.6f, 180, 1500).With(Moan(0.6f, 110, 220), 0.5f).With(Thud(80, 0.3f), 0.8f, 0.5)
            ),
            ("skills/death", 0.38f, Thud(70, 0.35f).With(Whoosh(0.8f, 1800, 250), 0.6f, 0.05).InRoom(0.7f)),
        ];

    // A creature is its voice's pitch, the resonance of its throat and how rough it is.
    private static IEnumerable<(string, float, Signal)> Voices()
    {
        (string Name, float Hertz, float Throat, float Rough, float Size)[] throats =
        [
            ("goblin", 270, 1150, 0.5f, 0.8f),
            ("goblin_archer", 320, 1300, 0.4f, 0.8f),
            ("imp", 480, 1700, 0.35f, 0.7f),
            ("wolf", 150, 620, 0.8f, 1.1f),
            ("golem", 48, 260, 0.9f, 1.6f),
            ("ogre", 78, 430, 0.7f, 1.7f),
            ("drake", 105, 720, 0.95f, 2.1f),
        ];
        (string Cry, float Seconds, float From, float To)[] cries =
        [
            ("attack", 0.34f, 0.9f, 1.3f),
            ("hurt", 0.22f, 1.5f, 1.05f),
            ("die", 0.75f, 1.3f, 0.55f),
        ];
        // The cries scale a creature's own pitch and length. An attack rises from 0.9 to 1.3 times
        // the pitch, while the other two fall. For the wolf at 150 Hz, an attack goes from 135 to
        // 195 Hz.
        foreach (var (cry, seconds, from, to) in cries)
        {
            // Creatures whose voice fits the Growl model share this table. The four after this
            // loop need other sound sources and so have recipes of their own.
            foreach (var (name, hertz, throat, rough, size) in throats)
            {
                // Size makes a cry both longer and louder: the drake at 2.1 dies for 0.75 * 2.1 =
                // 1.575 s at level 0.572, the imp at 0.7 for 0.525 s at 0.404.
                yield return (
                    $"monsters/{name}_{cry}",
                    0.32f + 0.12f * size,
                    Growl(seconds * size, hertz * from, hertz * to, throat, rough)
                );
            }
            // Rattling bones: knocks at chance pitches of 500 to 1200 Hz, scaled by "from" alone,
            // since such short knocks have no room for a glide. All three cries use seed 3, so
            // they draw the same series of numbers and differ in pitch and length.
            yield return (
                $"monsters/skeleton_{cry}",
                0.38f,
                Scatter(seconds * 1.3f, 34, 3, random => Wood(from * (500 + 700 * random.NextSingle())))
            );
            // A hiss rather than a voice. The tremolo of 31 chops the noise into a chatter.
            yield return (
                $"monsters/spider_{cry}",
                0.32f,
                Whoosh(seconds * 1.2f, 3000 * from, 3000 * to).Tremolo(31, 0.8f)
            );
            // The echo share of 0.5 is twice the default of InRoom, so the voice seems to come
            // from further off.
            yield return ($"monsters/wisp_{cry}", 0.3f, Moan(seconds * 1.3f, 880 * from, 880 * to).InRoom(0.7f, 0.5f));
            // The breath starts at 1900 Hz but ends relative to 1500 Hz, so in an attack it goes
            // from 1710 to 1950 Hz while the voice rises far more steeply, from 117 to 169 Hz.
            yield return (
                $"monsters/lich_{cry}",
                0.5f,
                Moan(seconds * 2, 130 * from, 130 * to)
                    .With(Whoosh(seconds * 2, 1900 * from, 1500 * to), 0.5f)
                    .InRoom(1, 0.5f)
            );
        }
    }

    // A gasp, a shout and a roar with applause.
    private static IEnumerable<(string, float, Signal)> Onlookers() =>
        [
            ("crowd/crowd_blow", 0.26f, Crowd(1, 430, 0.12f, 21).InRoom(0.8f)),
            ("crowd/crowd_fall", 0.4f, Crowd(2.3f, 700, 0.3f, 22).With(Applause(2.2f, 23), 0.35f, 0.5).InRoom(1.1f)),
            (
                "crowd/crowd_victory",
                0.45f,
                Crowd(2.6f, 720, 0.35f, 24)
                    .With(Crowd(3.2f, 640, 0.25f, 25), 0.9f, 1.5)
                    .With(Applause(5.4f, 26), 0.5f, 0.4)
                    .With(Whistle(1500, 2700), 0.12f, 0.9)
                    .With(Whistle(1900, 2400), 0.1f, 2.1)
                    .InRoom(1.3f)
            ),
        ];

    /// <summary>
    /// The overtones are not whole multiples of the pitch and everything is over in 0.09 s, so it
    /// is heard as a knock. Wood(880) sounds at 880, 2112 and 3432 Hz.
    /// </summary>
    private static Signal Wood(float hertz) => Modes(hertz, 0.09f, (1, 1), (2.4f, 0.35f), (3.9f, 0.12f));

    /// <summary>
    /// Strong overtones at uneven ratios make the clang. The caller sets the length, from 0.12 s
    /// for a clink to 1.2 s for a great blow.
    /// </summary>
    private static Signal Steel(float hertz, float seconds) =>
        Modes(hertz, seconds, (1, 1), (1.51f, 0.5f), (2.76f, 0.45f), (4.07f, 0.2f), (5.4f, 0.12f));

    /// <summary>
    /// The filter takes the click and hiss off the drum, which also costs level, so Peak has to
    /// come after it.
    /// </summary>
    private static Signal Thud(float hertz, float seconds) => Drum(hertz, seconds).Low(900).Peak(1);

    /// <summary>
    /// The length is 28 / hertz seconds, so that a deep blow gets time for as many swings as a high
    /// one: 0.56 s at 50 Hz, 0.175 s at 160 Hz. Saturate comes after the noise is mixed in, so that
    /// it fuses both into one blow, and Low then trims the harshness this adds.
    /// </summary>
    private static Signal Impact(float hertz, int seed) =>
        Drum(hertz, 28 / hertz)
            .With(Noise(0.16f, seed).Band(2400, 600, 0.7f).Struck(), 0.9f)
            .Saturate(2.2f)
            .Low(6000)
            .Peak(1);

    /// <summary>
    /// The two shares of Swell add up to the full length, so the sound rises and falls without a
    /// steady middle. The starting frequency doubles as seed, so two whooshes with the same start
    /// and length begin from the same noise.
    /// </summary>
    private static Signal Whoosh(float seconds, float from, float to) =>
        Noise(seconds, (int)from).Band(from, to, 2).Low(6000).Swell(seconds * 0.4f, seconds * 0.6f).Peak(1);

    /// <summary>
    /// Has no Peak at its end, so a change to any step here also shifts its weight in the recipes
    /// that mix it in.
    /// </summary>
    private static Signal Rumble(float seconds) => Noise(seconds, 12).Low(420, 110).Low(500).Struck(0.015f).Saturate(2);

    /// <summary>
    /// The closing low-pass, from 1800 to 350 Hz, makes the roar die down. The crackle is added
    /// after Peak, so its 0.4 is measured against a full-level roar.
    /// </summary>
    private static Signal Flames(float seconds) =>
        Noise(seconds, 13).Low(1800, 350).Struck(0.04f).Peak(1).With(Crackle(seconds, 2600, 6), 0.4f);

    /// <summary>
    /// The buzz has overtones that fall off only with the root of n, which is harsher than the 1 /
    /// n of the voices. At 140 Hz, the highest pitch of the glide, 49 of them fit below the limit
    /// of Harmonics.
    /// </summary>
    private static Signal Sparks(float seconds) =>
        Cycle(seconds, Glide(140, 85, seconds), Harmonics(140, n => 1 / MathF.Sqrt(n)))
            .Tremolo(43, 0.8f)
            .Struck()
            .Peak(1)
            .With(Crackle(seconds, 4200, 7), 1);

    /// <summary>
    /// Each grain is a 14 ms burst with a new noise seed and a band of 0.6 to 1.6 times hertz.
    /// Without the seed from "random", all grains would be the same click.
    /// </summary>
    private static Signal Crackle(float seconds, float hertz, int seed) =>
        Scatter(seconds, 110, seed, random =>
            Noise(0.014f, random.Next()).Band(hertz * (0.6f + random.NextSingle())).Struck(0.0005f)
        );

    /// <summary>
    /// Splinters of Steel between 2100 and 4400 Hz, 30 a second.
    /// </summary>
    private static Signal Shards(float seconds) =>
        Scatter(seconds, 30, 8, random => Steel(2100 + 2300 * random.NextSingle(), 0.16f));

    /// <summary>
    /// Each bubble is a short tone that rises to 2.2 times its start, for example from 300 to 660
    /// Hz. The pitch is drawn once and kept, because both ends of the glide depend on it.
    /// </summary>
    private static Signal Bubbles(float seconds) => Scatter(seconds, 22, 9, random =>
        {
            float hertz = 260 + 420 * random.NextSingle();
            return Tone(0.09f, hertz, hertz * 2.2f).Struck(0.006f);
        });

    /// <summary>
    /// The second tone is slightly sharp, so it beats against the first: at 220 Hz it lies 6.6 Hz
    /// higher, and after a fall to 80 Hz only 1.6 Hz. The third adds a fifth. Swell follows
    /// Saturate, so the distortion stays even while the sound fades.
    /// </summary>
    private static Signal Moan(float seconds, float from, float to) =>
        Tone(seconds, from, to)
            .Add(Tone(seconds, from * 1.03f, to * 1.02f), 0.8f)
            .Add(Tone(seconds, from * 1.5f, to * 1.49f), 0.5f)
            .Saturate(1.6f)
            .Swell(seconds * 0.25f, seconds * 0.65f)
            .Peak(1);

    /// <summary>
    /// Models a voice as a buzz from the vocal cords that is filtered by a throat. "from" and "to"
    /// are the pitch in hertz, "throat" the main resonance, and "rough" scales the pitch wobble,
    /// the breath noise and the tremolo.
    /// </summary>
    private static Signal Growl(float seconds, float from, float to, float throat, float rough)
    {
        var glide = Glide(from, to, seconds);
        // The product of two unrelated sines gives an irregular flutter. It stays within 5 % of
        // the pitch times rough, so 4.5 % for the golem.
        float Pitch(float time) => glide(time) * (1 + 0.05f * rough * MathF.Sin(time * 173) * MathF.Sin(time * 59));
        // The overtones are laid out for the higher end of the glide, so that they stay near or
        // below their limit throughout, whichever way the cry moves.
        var cords = Cycle(seconds, Pitch, Harmonics(MathF.Max(from, to), n => 1f / n))
            .Add(Noise(seconds, (int)from), 0.7f * rough)
            .Tremolo(19 + from / 12, 0.7f * rough);
        // Two resonances sink while the cry lasts, as if a mouth closed, and the low-passed rest
        // keeps the body of the pitch below them. The last use takes cords without a copy and
        // filters it, so it has to stay after both copies.
        return cords
            .Copy()
            .Band(throat * 1.15f, throat * 0.8f, 3)
            .With(cords.Copy().Band(throat * 2.3f, throat * 1.7f, 4), 0.25f)
            .With(cords.Low(from * 2), 0.3f)
            .Saturate(1.8f)
            .Low(4200)
            .Swell(seconds * 0.15f, seconds * 0.55f)
            .Peak(1);
    }

    /// <summary>
    /// Many throats, of which no two begin or end together. The vowel is the first resonance of a mouth: a low one is
    /// an "ooh", a high one a "yeah". Each voice rises by that share and sinks again.
    /// </summary>
    private static Signal Crowd(float seconds, float vowel, float rise, int seed)
    {
        // All choices below come from this one series, so an added, removed or reordered Roll
        // changes each later voice.
        var random = new Random(seed);
        float Roll(float least, float most) => float.Lerp(least, most, random.NextSingle());
        // A breathy bed under the voices. Its peak of 2.5 is set against the sum of 36 voices, and
        // the final Peak brings the whole back to 1.
        var sum = Noise(seconds, seed)
            .Band(vowel * 1.5f, sharpness: 0.8f)
            .Swell(seconds * 0.08f, seconds * 0.7f)
            .Peak(2.5f);
        for (int voice = 0; voice < 36; voice++)
        {
            // Own length, pitch, size of the mouth and speed of the wavering. The size shifts both
            // resonances, so with a vowel of 430 Hz the first lies between about 378 and 495 Hz.
            var (own, hertz, size, wavering) = (
                seconds * Roll(0.5f, 0.9f),
                Roll(115, 340),
                Roll(0.88f, 1.15f),
                Roll(25, 45)
            );
            // The half sine is 0 at both ends of the voice and 1 in its middle. With a rise of
            // 0.3, a voice of 200 Hz climbs to 260 Hz and returns, give or take 1.2 %.
            float Pitch(float time) =>
                hertz * (1 + rise * MathF.Sin(MathF.PI * time / own) + 0.012f * MathF.Sin(time * wavering));
            // Takes the top of the rise as highest tone, not the resting pitch, or the overtones
            // would climb past their limit in mid-shout.
            var cords = Cycle(own, Pitch, Harmonics(hertz * (1 + rise), n => 1f / n));
            // The copy must be filtered first, because the second band works on cords itself.
            var mouth = cords
                .Copy()
                .Band(vowel * size, sharpness: 3)
                .With(cords.Band(vowel * 1.8f * size, sharpness: 4), 0.45f);
            // A voice starts within the first 80 % of the time it has to spare, so it ends before
            // the crowd does. With 2.3 s in all and a voice of 1.15 s, the start is at most 0.92 s
            // and the end 2.07 s.
            sum.With(mouth.Swell(own * 0.1f, own * 0.6f), Roll(0.3f, 1), (seconds - own) * Roll(0, 0.8f));
        }

        return sum.Low(5000).Peak(1);
    }

    /// <summary>
    /// Each clap is 30 ms of noise around 850 to 1950 Hz, as if from hands of different sizes.
    /// Since Scatter fades, the applause thins out by itself.
    /// </summary>
    private static Signal Applause(float seconds, int seed) =>
        Scatter(seconds, 120, seed, random =>
            Noise(0.03f, random.Next()).Band(850 + 1100 * random.NextSingle(), sharpness: 2).Struck(0.001f)
        );

    /// <summary>
    /// Has no Peak, and the recipe for the victory crowd mixes it in at only 0.12 and 0.1.
    /// </summary>
    private static Signal Whistle(float from, float to) => Tone(0.5f, from, to).Swell(0.06f, 0.2f);

    /// <summary>So many grains a second at chance times, ever softer.</summary>
    private static Signal Scatter(float seconds, int aSecond, int seed, Func<Random, Signal> grain)
    {
        // "grain" draws from the same series as the times and levels, so a grain that draws one
        // number more changes the whole pattern.
        var random = new Random(seed);
        // One grain at full level starts at time 0, so that the sound begins at once and not after
        // a chance gap.
        var sum = Silence(seconds).With(grain(random), 1);
        for (int i = 0; i < seconds * aSecond; i++)
        {
            // The share sets both time and level: a grain halfway through gets 0.15 to 0.5, one
            // near the end almost nothing. Grains may ring on past "seconds".
            float share = random.NextSingle();
            sum.With(grain(random), (1 - share) * (0.3f + 0.7f * random.NextSingle()), share * seconds);
        }

        return sum.Peak(1);
    }

    /// <summary>
    /// Each note rings equally long, so the notes of a chime also end one after another, unlike
    /// those of a quick Fanfare.
    /// </summary>
    private static Signal Chimes(string notes, float apart, float ring) =>
        Row(notes, apart, (hertz, _) => Modes(hertz, ring, (1, 1), (2, 0.22f), (3, 0.06f), (4.2f, 0.05f)));

    /// <summary>Horns that set in one after another: quick ones pile up to a chord, slow ones are a tune.</summary>
    private static Signal Fanfare(string notes, float apart, float hold) =>
        Row(notes, apart, (hertz, left) =>
            Horn(hertz, left == 0 || apart < 0.15f ? left * apart + hold + 0.1f : apart)
        );

    /// <summary>
    /// Plays notes parted by single spaces; a double space would pass an empty name to Notes.Pitch.
    /// "play" gets the pitch and the number of notes still to come. Fanfare uses that number to let
    /// quick notes end together: with three notes 0.13 s apart and a hold of 0.35 s, it asks for
    /// 0.71, 0.58 and 0.45 s, which all end at 0.71 s.
    /// </summary>
    private static Signal Row(string notes, float apart, Func<float, int, Signal> play)
    {
        string[] names = notes.Split(' ');
        // Starts empty and grows as With adds each note at its own time.
        var sum = Silence(0);
        for (int i = 0; i < names.Length; i++)
            sum.With(play(Notes.Hertz(Notes.Pitch(names[i])), names.Length - 1 - i), 1, i * apart);
        // Overlapping notes add up, so the level is set only once the row is complete.
        return sum.Peak(1);
    }
}
