/*
 * Describes sound effects as tuples of path, level and Signal, each layered from instruments with
 * MixIn and then shaped by effects such as WithReverb. All() chains the five groups into one
 * sequence, which SoundGroup walks: it passes the tuple's level to Normalize and writes the result
 * to sounds/{path}.wav. That level therefore sets the loudness of the finished sound, while a
 * level inside MixIn sets the balance between layers. Paths must be unique, because they become
 * file names. A call in a chain acts on what stands before it, so moving WithReverb, Tremolo or
 * WithDecay changes which layers it reaches.
 */
using static Orvane.Art.Sounds.Instruments;
using static Orvane.Art.Sounds.Signal;

namespace Orvane.Art.Sounds;

/// <summary>
/// Creates all sounds except music. Sounds that players hear often should be short and quiet, so that they are not
/// annoying.
/// </summary>
internal static partial class SoundEffects
{
    /// <summary>
    /// Calling this runs InterfaceSounds, SkillSounds and CrowdSounds in full before the first item
    /// is handed out, because they return finished lists. FightSounds and MonsterSounds are
    /// iterators, so their bodies run item by item while the caller loops, and run again if the
    /// caller loops twice. A new group has to be added to this chain, or its sounds do not reach
    /// SoundGroup.
    /// </summary>
    public static IEnumerable<(string Path, float Level, Signal Sound)> All() =>
        InterfaceSounds().Concat(FightSounds()).Concat(SkillSounds()).Concat(MonsterSounds()).Concat(CrowdSounds());

    /// <summary>
    /// Returns the sounds of buttons, windows and notices. Their melodies are all in D major, so they also sound good
    /// when several play at the same time.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> InterfaceSounds() =>
        [
            ("ui/ui_tap", 0.26f, WoodKnock(880)),
            (
                "ui/ui_tab",
                0.26f,
                WoodKnock(660).MixIn(Whoosh(seconds: 0.09f, hertz: 1500, toHertz: 2600), level: 0.25f)
            ),
            ("ui/ui_toggle", 0.26f, WoodKnock(740).MixIn(WoodKnock(1109), level: 0.8f, at: 0.045)),
            (
                "ui/ui_confirm",
                0.32f,
                Chimes("A5 D6", secondsApart: 0.06f, ringSeconds: 0.4f).MixIn(WoodKnock(587), level: 0.6f)
            ),
            ("ui/ui_cancel", 0.26f, WoodKnock(587).MixIn(WoodKnock(440), level: 0.9f, at: 0.07)),
            (
                "ui/ui_open",
                0.2f,
                Whoosh(seconds: 0.18f, hertz: 500, toHertz: 1700)
                    .MixIn(Chimes("D5", secondsApart: 0, ringSeconds: 0.3f), level: 0.45f, at: 0.08)
            ),
            ("ui/ui_close", 0.17f, Whoosh(seconds: 0.14f, hertz: 1400, toHertz: 450)),
            (
                "ui/ui_error",
                0.32f,
                Horn(hertz: 196, seconds: 0.07f).MixIn(Horn(hertz: 165, seconds: 0.14f), level: 1, at: 0.12)
            ),
            ("ui/ui_notice", 0.32f, Chimes("F#5 A5 D6", secondsApart: 0.09f, ringSeconds: 0.8f).WithReverb(0.7f)),
            (
                "ui/melee_notice",
                0.42f,
                Fanfare("A3 D4 A4", secondsApart: 0.13f, holdSeconds: 0.35f)
                    .MixIn(Drum(hertz: 73, seconds: 0.6f), level: 0.7f)
                    .WithReverb(1.1f)
            ),
            (
                "ui/melee_kill",
                0.5f,
                Drum(hertz: 82, seconds: 0.5f)
                    .MixIn(MetalRing(hertz: 1175, seconds: 0.5f), level: 0.6f)
                    .MixIn(Chimes("D6 A6", secondsApart: 0.05f, ringSeconds: 0.5f), level: 0.5f, at: 0.06)
                    .WithReverb(0.7f)
            ),
            (
                "ui/ui_message",
                0.26f,
                Sine(seconds: 0.12f, hertz: 620, toHertz: 880)
                    .WithDecay(0.008f)
                    .MixIn(Chimes("D6", secondsApart: 0, ringSeconds: 0.35f), level: 0.7f, at: 0.07)
            ),
            (
                "ui/ui_coin",
                0.28f,
                MetalRing(hertz: 1976, seconds: 0.25f)
                    .MixIn(MetalRing(hertz: 2349, seconds: 0.45f), level: 1, at: 0.07)
                    .MixIn(MetalRing(hertz: 2960, seconds: 0.25f), level: 0.4f, at: 0.12)
            ),
            (
                "ui/ui_equip",
                0.38f,
                Thud(hertz: 150, seconds: 0.18f)
                    .MixIn(MetalRing(hertz: 830, seconds: 0.25f), level: 0.5f, at: 0.03)
                    .MixIn(Crackle(seconds: 0.12f, hertz: 3000, seed: 1), level: 0.3f)
            ),
            (
                "ui/ui_count",
                0.13f,
                Partials(hertz: 1760, seconds: 0.05f, (Ratio: 1, Level: 1), (Ratio: 2, Level: 0.2f))
            ),
            ("ui/ui_reward", 0.38f, Chimes("D5 F#5 A5 D6", secondsApart: 0.06f, ringSeconds: 0.9f).WithReverb(0.9f)),
            (
                "ui/ui_reward_high",
                0.55f,
                Fanfare("D4 A4 D5 F#5", secondsApart: 0.02f, holdSeconds: 0.8f)
                    .MixIn(Chimes("D5 F#5 A5 D6 F#6 A6 D7", secondsApart: 0.07f, ringSeconds: 1.2f), level: 0.8f)
                    .MixIn(Drum(hertz: 73, seconds: 0.9f), level: 0.8f)
                    .WithReverb(1.4f)
            ),
            (
                "ui/ui_countdown",
                0.42f,
                Drum(hertz: 98, seconds: 0.35f)
                    .MixIn(Chimes("D5", secondsApart: 0, ringSeconds: 0.3f), level: 0.5f)
                    .WithReverb(0.6f)
            ),
            (
                "ui/ui_fight",
                0.55f,
                Drum(hertz: 73, seconds: 0.8f)
                    .MixIn(Fanfare("A3 D4 A4", secondsApart: 0.02f, holdSeconds: 0.6f), level: 0.9f)
                    .MixIn(MetalRing(hertz: 587, seconds: 0.7f), level: 0.5f)
                    .WithReverb(1.1f)
            ),
            (
                "ui/ui_star",
                0.4f,
                Chimes("A5 E6 A6", secondsApart: 0.025f, ringSeconds: 0.8f)
                    .MixIn(Thud(hertz: 147, seconds: 0.2f), level: 0.5f)
                    .WithReverb(0.7f)
            ),
            (
                "ui/ui_levelup",
                0.55f,
                Fanfare("A3 D4 F#4 A4 D5", secondsApart: 0.1f, holdSeconds: 0.7f)
                    .MixIn(Chimes("D6 F#6 A6 D7", secondsApart: 0.08f, ringSeconds: 1.1f), level: 0.5f, at: 0.4)
                    .WithReverb(1.3f)
            ),
            (
                "ui/ui_forge_good",
                0.5f,
                MetalRing(hertz: 1175, seconds: 0.9f)
                    .MixIn(Thud(hertz: 130, seconds: 0.2f), level: 0.8f)
                    .MixIn(Chimes("F#5 A5 D6 F#6", secondsApart: 0.07f, ringSeconds: 0.9f), level: 0.7f, at: 0.25)
                    .WithReverb(0.9f)
            ),
            (
                "ui/ui_forge_bad",
                0.45f,
                MetalRing(hertz: 415, seconds: 0.25f)
                    .MixIn(Thud(hertz: 90, seconds: 0.3f), level: 1)
                    .MixIn(Crackle(seconds: 0.4f, hertz: 2200, seed: 2), level: 0.5f, at: 0.08)
                    .MixIn(Fanfare("F3 D3", secondsApart: 0.22f, holdSeconds: 0.3f), level: 0.5f, at: 0.3)
            ),
            (
                "training/lane_hit",
                0.34f,
                WoodKnock(587).MixIn(Chimes("A5", secondsApart: 0, ringSeconds: 0.25f), level: 0.6f)
            ),
            (
                "training/lane_critical",
                0.42f,
                Thud(hertz: 147, seconds: 0.15f)
                    .MixIn(Chimes("D6 A6", secondsApart: 0.03f, ringSeconds: 0.45f), level: 0.9f)
                    .MixIn(MetalRing(hertz: 1175, seconds: 0.3f), level: 0.4f)
            ),
            (
                "training/lane_miss",
                0.26f,
                Whoosh(seconds: 0.16f, hertz: 900, toHertz: 350).MixIn(WoodKnock(220), level: 0.7f)
            ),
            (
                "training/lane_empty",
                0.36f,
                Thud(hertz: 80, seconds: 0.25f)
                    .MixIn(Horn(hertz: 147, seconds: 0.14f), level: 0.7f)
                    .MixIn(Crackle(seconds: 0.2f, hertz: 1500, seed: 2), level: 0.4f)
            ),
            (
                "training/lane_bonus",
                0.34f,
                MetalRing(hertz: 1976, seconds: 0.25f)
                    .MixIn(Chimes("F#5 A5", secondsApart: 0.05f, ringSeconds: 0.4f), level: 0.8f)
            ),
            (
                "training/lane_bonus_critical",
                0.44f,
                MetalRing(hertz: 2349, seconds: 0.4f)
                    .MixIn(Chimes("D6 F#6 A6 D7", secondsApart: 0.045f, ringSeconds: 0.6f), level: 1)
                    .WithReverb(0.6f)
            ),
            (
                "rewards/drop_item",
                0.35f,
                Thud(hertz: 220, seconds: 0.12f)
                    .MixIn(Chimes("A5 D6", secondsApart: 0.05f, ringSeconds: 0.5f), level: 0.7f, at: 0.03)
            ),
            (
                "rewards/chest_open",
                0.45f,
                Growl(seconds: 0.3f, from: 70, to: 130, throatHertz: 900, roughness: 0.9f)
                    .MixIn(WoodKnock(220), level: 1, at: 0.3)
                    .MixIn(Chimes("D5 A5 D6 F#6", secondsApart: 0.06f, ringSeconds: 0.9f), level: 0.7f, at: 0.34)
            ),
            (
                "rewards/fury",
                0.6f,
                Drum(hertz: 55, seconds: 1.2f)
                    .MixIn(Drum(hertz: 55, seconds: 1), level: 0.9f, at: 0.28)
                    .MixIn(
                        Growl(seconds: 1.3f, from: 60, to: 95, throatHertz: 700, roughness: 0.9f),
                        level: 0.7f,
                        at: 0.1
                    )
                    .MixIn(Fanfare("D3 A3 D4", secondsApart: 0.14f, holdSeconds: 0.9f), level: 0.8f, at: 0.3)
                    .WithReverb(1.5f)
            ),
            (
                "rewards/victory",
                0.6f,
                Fanfare("A3 D4 F#4 A4", secondsApart: 0.16f, holdSeconds: 0.12f)
                    .MixIn(Fanfare("D4 F#4 A4 D5", secondsApart: 0.01f, holdSeconds: 1.2f), level: 1, at: 0.8)
                    .MixIn(Drum(hertz: 73, seconds: 1), level: 0.8f, at: 0.8)
                    .WithReverb(1.5f)
            ),
            (
                "rewards/defeat",
                0.45f,
                Fanfare("A3 F3 E3", secondsApart: 0.4f, holdSeconds: 0.05f)
                    .MixIn(Fanfare("D3 A2", secondsApart: 0.01f, holdSeconds: 1.2f), level: 1, at: 1.3)
                    .MixIn(Drum(hertz: 55, seconds: 1.2f), level: 0.6f, at: 1.3)
                    .WithReverb(1.5f)
            ),
        ];

    /// <summary>
    /// Yields 28 sounds: six kinds with three takes each from the loop, then ten single ones.
    /// Levels run from 0.13 for a step on grass to 0.7 for a heavy or critical hit. The HitSound
    /// calls here use the seeds 1 to 10 and SkillSounds goes on with 11 and 12, so these impacts do
    /// not share a seed; a new one should take a free number.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> FightSounds()
    {
        // The take number goes into the path and the pitch and, except for the swing, is also
        // passed to the noise, crackle or hit, so that the takes differ in more than pitch.
        // Whoever loads these files has to know the same count. A fourth take would also use seed
        // 4, which belongs to hit_heavy.
        for (int take = 1; take <= 3; take++)
        {
            // Gives 0.95, 1.04 and 1.13 for the takes 1 to 3, a spread of about three semitones,
            // so repeated steps vary but still seem to come from the same foot or weapon. It
            // multiplies frequencies only; lengths and levels are equal in the three takes.
            float shift = 0.86f + 0.09f * take;
            // Take 1 has a thud of 114 Hz and noise around 1615 Hz. The noise starts 0.012 seconds
            // late, so the thud leads, and ends at 0.082 seconds, within the 0.09 seconds of the
            // thud. That keeps the step on stone short and hard, without a tail.
            yield return (
                $"steps/step_stone_{take}",
                0.16f,
                Thud(120 * shift, seconds: 0.09f)
                    .MixIn(Noise(0.07f, take).BandPass(1700 * shift).WithDecay(), level: 0.55f, at: 0.012)
            );
            // The band of the noise slides down to a fixed 1500 Hz, from 2470 Hz in take 1 and
            // 2938 Hz in take 3, so the takes start differently and end alike. At 0.18 seconds the
            // rustle outlasts the thud of 0.1 seconds, and this tail tells grass from stone.
            yield return (
                $"steps/step_grass_{take}",
                0.13f,
                Thud(90 * shift, seconds: 0.1f)
                    .MixIn(
                        Noise(0.18f, take).BandPass(2600 * shift, toHertz: 1500, sharpness: 0.8f).WithDecay(0.02f),
                        level: 0.6f
                    )
            );
            // Snow gets its grain from Crackle instead of filtered noise: 0.22 seconds at 1425 Hz
            // in take 1, with the take as seed. The level of 0.9 puts it nearly on a par with the
            // thud, because the crunch has to carry this step.
            yield return (
                $"steps/step_snow_{take}",
                0.14f,
                Thud(85 * shift, seconds: 0.1f).MixIn(Crackle(0.22f, 1500 * shift, take), level: 0.9f)
            );
            // Built like grass but lower and shorter: in take 1 the noise slides from 1045 to 650
            // Hz within 0.13 seconds, over a thud of 66.5 Hz. The end is fixed, so keep it below
            // 1045 Hz, the lowest start, or the slide would turn upwards.
            yield return (
                $"steps/step_sand_{take}",
                0.13f,
                Thud(70 * shift, seconds: 0.07f)
                    .MixIn(
                        Noise(0.13f, take).BandPass(1100 * shift, toHertz: 650, sharpness: 0.7f).WithDecay(0.012f),
                        level: 0.7f
                    )
            );
            // Falls from 2090 to 570 Hz in take 1 and from 2486 to 678 Hz in take 3. Both ends are
            // multiplied by shift, so the slide keeps its ratio of about 3.7 to 1, unlike the
            // slides of grass and sand with their fixed ends.
            yield return ($"hits/swing_{take}", 0.3f, Whoosh(0.2f, 2200 * shift, 600 * shift));
            // The ring has ten times the frequency of the impact, and both scale with shift, so
            // this ratio holds in the three takes: 123.5 and 1235 Hz in take 1. At a level of 0.2
            // the ring is just an edge on the blow; hit_critical uses 0.45 to make it stand out.
            yield return (
                $"hits/hit_{take}",
                0.55f,
                HitSound(130 * shift, take).MixIn(MetalRing(1300 * shift, seconds: 0.12f), level: 0.2f)
            );
        }

        // At 52 Hz this lies below the deepest normal step, sand with 66.5 Hz, and its 0.45
        // seconds are more than four times the longest normal thud. There is one version for all
        // kinds of ground, so the crackle is kept low at 700 Hz and faint.
        yield return (
            "steps/step_heavy",
            0.45f,
            Thud(hertz: 52, seconds: 0.45f).MixIn(Crackle(seconds: 0.25f, hertz: 700, seed: 4), level: 0.25f)
        );
        // Starts at half the pitch of the normal swing, falls by a ratio of 5 instead of 3.7 and
        // takes 0.36 seconds instead of 0.2. Slower, lower and wider together make the weapon seem
        // heavy.
        yield return ("hits/swing_heavy", 0.4f, Whoosh(seconds: 0.36f, hertz: 1100, toHertz: 220));
        // The impact of 72 Hz is the deepest HitSound in this method, and half a second of rumble
        // gives it a tail that the normal hits lack.
        yield return ("hits/hit_heavy", 0.7f, HitSound(hertz: 72, seed: 4).MixIn(Rumble(0.5f), level: 0.5f));
        // WithReverb comes last, so the impact and the ring get the same echo. Placed before
        // MixIn, it would leave the ring dry and apart from the blow.
        yield return (
            "hits/hit_critical",
            0.7f,
            HitSound(hertz: 95, seed: 5).MixIn(MetalRing(hertz: 1568, seconds: 0.5f), level: 0.45f).WithReverb(0.5f)
        );
        // Has no HitSound, unlike the other hits: the metal leads and the thud is mixed in at 0.7,
        // so a block is heard as a weapon meeting metal. To swap the two, the levels have to be
        // chosen anew, since the one in MixIn belongs to the added sound.
        yield return (
            "hits/hit_block",
            0.5f,
            MetalRing(hertz: 740, seconds: 0.4f).MixIn(Thud(hertz: 180, seconds: 0.1f), level: 0.7f)
        );
        // The five hits from here on carry the names in Element.All: fire, ice, thunder, poison
        // and dark. Each lays the sound of its element over an impact with its own pitch, so they
        // differ from the first moment.
        yield return ("hits/hit_fire", 0.55f, HitSound(hertz: 110, seed: 6).MixIn(FireSound(0.55f), level: 0.8f));
        // The impact of 160 Hz is the highest HitSound in this method, which suits the brittle
        // layer above it.
        yield return ("hits/hit_ice", 0.5f, HitSound(hertz: 160, seed: 7).MixIn(IceSound(0.5f), level: 0.7f));
        // Sparks last 0.35 seconds, the shortest of the five element layers, so this hit ends
        // quickly.
        yield return ("hits/hit_thunder", 0.5f, HitSound(hertz: 120, seed: 8).MixIn(Sparks(0.35f), level: 0.8f));
        // The bubbles run for 0.45 seconds at 0.7, so the blow stays in front of them.
        yield return ("hits/hit_poison", 0.5f, HitSound(hertz: 140, seed: 9).MixIn(Bubbles(0.45f), level: 0.7f));
        // The moan sinks from 220 to 80 Hz, ending just below the 90 Hz of the impact, and at 0.6
        // seconds it is the longest of the element layers.
        yield return (
            "hits/hit_dark",
            0.55f,
            HitSound(hertz: 90, seed: 10).MixIn(Moan(seconds: 0.6f, hertz: 220, toHertz: 80), level: 0.7f)
        );
    }

    /// <summary>
    /// Here the order within a chain matters most. In power_flurry, Tremolo stands before MixIn, so
    /// the whoosh pulses and the ring stays steady; in arrow, the fade and decay shape the lute but
    /// not the whoosh. In cast_poison, Gain(0.4f) lowers the first layer, because the level in
    /// MixIn can lower only the added one. The at values place the layers in time: the thud of
    /// spawn comes at 0.5 seconds, near the end of its whoosh of 0.6 seconds.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> SkillSounds() =>
        [
            (
                "skills/cast",
                0.4f,
                Whoosh(seconds: 0.5f, hertz: 400, toHertz: 2800)
                    .MixIn(Chimes("D5 A5 E6", secondsApart: 0.1f, ringSeconds: 0.6f), level: 0.5f, at: 0.15)
                    .WithReverb(0.8f)
            ),
            (
                "skills/cast_fire",
                0.5f,
                Whoosh(seconds: 0.4f, hertz: 250, toHertz: 1200).MixIn(FireSound(0.8f), level: 1, at: 0.15)
            ),
            (
                "skills/cast_ice",
                0.42f,
                Whoosh(seconds: 0.45f, hertz: 1500, toHertz: 5000)
                    .MixIn(IceSound(0.7f), level: 1, at: 0.2)
                    .WithReverb(0.7f)
            ),
            ("skills/cast_thunder", 0.55f, Sparks(0.4f).MixIn(Rumble(1.1f), level: 1, at: 0.1)),
            (
                "skills/cast_poison",
                0.42f,
                Whoosh(seconds: 0.6f, hertz: 2600, toHertz: 1300).Gain(0.4f).MixIn(Bubbles(0.8f), level: 1)
            ),
            (
                "skills/cast_dark",
                0.48f,
                Moan(seconds: 0.9f, hertz: 70, toHertz: 190)
                    .MixIn(Whoosh(seconds: 0.8f, hertz: 200, toHertz: 900), level: 0.5f)
                    .WithReverb(0.9f)
            ),
            (
                "skills/skill_slam",
                0.75f,
                HitSound(hertz: 58, seed: 11)
                    .MixIn(Rumble(1.1f), level: 0.9f)
                    .MixIn(Crackle(seconds: 0.7f, hertz: 1100, seed: 5), level: 0.35f, at: 0.05)
            ),
            (
                "skills/skill_whirl",
                0.42f,
                Whoosh(seconds: 0.9f, hertz: 700, toHertz: 1500).Tremolo(hertz: 7, depth: 0.85f)
            ),
            (
                "skills/skill_dash",
                0.42f,
                Whoosh(seconds: 0.3f, hertz: 500, toHertz: 3200)
                    .MixIn(MetalRing(hertz: 2093, seconds: 0.4f), level: 0.3f, at: 0.18)
            ),
            (
                "skills/power_blow",
                0.7f,
                HitSound(hertz: 50, seed: 12)
                    .MixIn(MetalRing(hertz: 392, seconds: 1.2f), level: 0.55f)
                    .MixIn(Rumble(0.9f), level: 0.7f)
                    .WithReverb(0.8f)
            ),
            (
                "skills/power_flurry",
                0.5f,
                Whoosh(seconds: 0.5f, hertz: 900, toHertz: 3600)
                    .Tremolo(hertz: 13, depth: 0.9f)
                    .MixIn(MetalRing(hertz: 1568, seconds: 0.7f), level: 0.5f, at: 0.3)
                    .WithReverb(0.6f)
            ),
            (
                "skills/power_surge",
                0.5f,
                Moan(seconds: 0.7f, hertz: 160, toHertz: 520)
                    .MixIn(Chimes("A4 E5 A5 C#6", secondsApart: 0.06f, ringSeconds: 0.7f), level: 0.6f, at: 0.2)
                    .WithReverb(0.9f)
            ),
            (
                "skills/dodge",
                0.26f,
                Whoosh(seconds: 0.26f, hertz: 900, toHertz: 400)
                    .MixIn(Thud(hertz: 110, seconds: 0.1f), level: 0.5f, at: 0.22)
            ),
            (
                "skills/arrow",
                0.34f,
                Lute(hertz: 147, seconds: 0)
                    .FadeInAndOut(fadeInSeconds: 0.002f, fadeOutSeconds: 1.39f)
                    .WithDecay()
                    .MixIn(Whoosh(seconds: 0.2f, hertz: 3400, toHertz: 1500), level: 0.6f)
            ),
            (
                "skills/heal",
                0.38f,
                Chimes("D5 E5 F#5 A5 B5 D6", secondsApart: 0.07f, ringSeconds: 0.9f)
                    .MixIn(Strings(hertz: 587, seconds: 0.3f), level: 0.4f)
                    .WithReverb(1.1f)
            ),
            (
                "skills/potion",
                0.4f,
                WoodKnock(392)
                    .MixIn(Bubbles(0.4f), level: 0.9f, at: 0.06)
                    .MixIn(Chimes("A5 D6 F#6", secondsApart: 0.06f, ringSeconds: 0.5f), level: 0.5f, at: 0.2)
            ),
            (
                "skills/spawn",
                0.38f,
                Whoosh(seconds: 0.6f, hertz: 180, toHertz: 1500)
                    .MixIn(Moan(seconds: 0.6f, hertz: 110, toHertz: 220), level: 0.5f)
                    .MixIn(Thud(hertz: 80, seconds: 0.3f), level: 0.8f, at: 0.5)
            ),
            (
                "skills/death",
                0.38f,
                Thud(hertz: 70, seconds: 0.35f)
                    .MixIn(Whoosh(seconds: 0.8f, hertz: 1800, toHertz: 250), level: 0.6f, at: 0.05)
                    .WithReverb(0.7f)
            ),
        ];

    /// <summary>
    /// Combines two tables into 33 sounds: seven throats with three cries each, plus four monsters
    /// without a throat that have their own recipes. Hertz is the base pitch, and Throat and Rough
    /// go to Growl unchanged. From and To are factors on the pitch, not frequencies: an attack
    /// rises from 0.9 to 1.3, while hurt and die fall. A new row in throats yields three more
    /// files, and a new row in cries yields eleven.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> MonsterSounds()
    {
        (string Name, float Hertz, float Throat, float Rough, float Size)[] throats =
        [
            ("goblin", Hertz: 270, Throat: 1150, Rough: 0.5f, Size: 0.8f),
            ("goblin_archer", Hertz: 320, Throat: 1300, Rough: 0.4f, Size: 0.8f),
            ("imp", Hertz: 480, Throat: 1700, Rough: 0.35f, Size: 0.7f),
            ("wolf", Hertz: 150, Throat: 620, Rough: 0.8f, Size: 1.1f),
            ("golem", Hertz: 48, Throat: 260, Rough: 0.9f, Size: 1.6f),
            ("ogre", Hertz: 78, Throat: 430, Rough: 0.7f, Size: 1.7f),
            ("drake", Hertz: 105, Throat: 720, Rough: 0.95f, Size: 2.1f),
        ];
        (string Cry, float Seconds, float From, float To)[] cries =
        [
            ("attack", Seconds: 0.34f, From: 0.9f, To: 1.3f),
            ("hurt", Seconds: 0.22f, From: 1.5f, To: 1.05f),
            ("die", Seconds: 0.75f, From: 1.3f, To: 0.55f),
        ];
        // The cries form the outer loop so that the skeleton, spider, wisp and lich can use the
        // same seconds, from and to as the throats. Changing a row of cries therefore changes all
        // eleven monsters.
        foreach (var (cry, seconds, from, to) in cries)
        {
            // Handles the monsters that differ in numbers alone. The names become part of the
            // path, so renaming one renames its three files.
            foreach (var (name, hertz, throat, rough, size) in throats)
            {
                // The attack of the goblin lasts 0.272 seconds, rises from 243 to 351 Hz and has
                // the level 0.416. The death of the drake lasts 1.575 seconds, falls from 136.5 to
                // 57.75 Hz and has the level 0.572. Size makes a cry longer and louder but not
                // deeper; the pitch comes from Hertz.
                yield return (
                    $"monsters/{name}_{cry}",
                    0.32f + 0.12f * size,
                    Growl(seconds: seconds * size, from: hertz * from, to: hertz * to, throat, rough)
                );
            }
            // Rattles with wood knocks, each with a random pitch: 450 to 1080 Hz for an attack,
            // 750 to 1800 Hz when hurt. Only from is used, so the rattle does not slide as the
            // other cries do. The fixed seed makes each run of the generator give the same result.
            yield return (
                $"monsters/skeleton_{cry}",
                0.38f,
                ScatterGrains(seconds: seconds * 1.3f, grainsPerSecond: 34, seed: 3, random =>
                    WoodKnock(from * (500 + 700 * random.NextSingle()))
                )
            );
            // An attack hisses from 2700 up to 3900 Hz, and a death falls from 3900 to 1650 Hz.
            // The tremolo of 31 Hz is so fast that it is heard as a chitter and not as separate
            // pulses.
            yield return (
                $"monsters/spider_{cry}",
                0.32f,
                Whoosh(seconds * 1.2f, 3000 * from, 3000 * to).Tremolo(hertz: 31, depth: 0.8f)
            );
            // The moan lies high, from 792 to 1144 Hz for an attack, and has the lowest level in
            // this method, 0.3. The share of 0.5 is given explicitly here and for the lich, where
            // the other reverbs rely on the default.
            yield return (
                $"monsters/wisp_{cry}",
                0.3f,
                Moan(seconds * 1.3f, 880 * from, 880 * to).WithReverb(seconds: 0.7f, share: 0.5f)
            );
            // Doubles the length of each cry, so a death takes 1.5 seconds before the reverb. The
            // whoosh has different bases for its start and end, 1900 and 1500 Hz, which flattens
            // the rise of an attack to 1710 up to 1950 Hz and steepens the falls.
            yield return (
                $"monsters/lich_{cry}",
                0.5f,
                Moan(seconds * 2, 130 * from, 130 * to)
                    .MixIn(Whoosh(seconds * 2, 1900 * from, 1500 * to), level: 0.5f)
                    .WithReverb(seconds: 1, share: 0.5f)
            );
        }
    }

    /// <summary>
    /// The layers overlap so that the crowd does not fall silent in between. In crowd_victory the
    /// second shout starts at 1.5 seconds, while the first lasts until 2.6, and the applause runs
    /// from 0.4 to 5.8 seconds, past both. The seeds 21 to 26 are all different; two shouts with
    /// one seed could sound like a copy instead of more people.
    /// </summary>
    private static IEnumerable<(string, float, Signal)> CrowdSounds() =>
        [
            ("crowd/crowd_blow", 0.26f, Crowd(seconds: 1, vowel: 430, rise: 0.12f, seed: 21).WithReverb(0.8f)),
            (
                "crowd/crowd_fall",
                0.4f,
                Crowd(seconds: 2.3f, vowel: 700, rise: 0.3f, seed: 22)
                    .MixIn(Applause(seconds: 2.2f, seed: 23), level: 0.35f, at: 0.5)
                    .WithReverb(1.1f)
            ),
            (
                "crowd/crowd_victory",
                0.45f,
                Crowd(seconds: 2.6f, vowel: 720, rise: 0.35f, seed: 24)
                    .MixIn(Crowd(seconds: 3.2f, vowel: 640, rise: 0.25f, seed: 25), level: 0.9f, at: 1.5)
                    .MixIn(Applause(seconds: 5.4f, seed: 26), level: 0.5f, at: 0.4)
                    .MixIn(Whistle(from: 1500, to: 2700), level: 0.12f, at: 0.9)
                    .MixIn(Whistle(from: 1900, to: 2400), level: 0.1f, at: 2.1)
                    .WithReverb(1.3f)
            ),
        ];
}
