/*
 * Builds the raw material of sound effects, such as knocks, growls, crowds and fanfares, from
 * tones and noise that are filtered, faded and mixed. ScatterGrains spreads many short sounds over
 * a time span, and PlayNotes plays note names one after the other; several other methods only
 * supply the single sound for them. Signal methods change the signal itself, so a source that is
 * filtered more than once must be copied first. The noise and the random choices come from fixed
 * seeds or from arguments, so equal arguments give equal sounds.
 */
using static Orvane.Art.Sounds.Instruments;
using static Orvane.Art.Sounds.Signal;

namespace Orvane.Art.Sounds;

internal static partial class SoundEffects
{
    /// <summary>
    /// The overtone ratios 2.4 and 3.9 are not whole numbers, which makes this sound like a knock
    /// and not like a clear musical note.
    /// </summary>
    private static Signal WoodKnock(float hertz) =>
        Partials(hertz, seconds: 0.09f, (Ratio: 1, Level: 1), (Ratio: 2.4f, Level: 0.35f), (Ratio: 3.9f, Level: 0.12f));

    private static Signal MetalRing(float hertz, float seconds) =>
        Partials(
            hertz,
            seconds,
            (Ratio: 1, Level: 1),
            (Ratio: 1.51f, Level: 0.5f),
            (Ratio: 2.76f, Level: 0.45f),
            (Ratio: 4.07f, Level: 0.2f),
            (Ratio: 5.4f, Level: 0.12f)
        );

    private static Signal Thud(float hertz, float seconds) => Drum(hertz, seconds).LowPass(900).Normalize(1);

    /// <summary>
    /// The drum gets 28 / hertz seconds, so deeper hits last longer: 0.4 seconds at 70 Hz, but 0.2
    /// at 140 Hz.
    /// </summary>
    private static Signal HitSound(float hertz, int seed) =>
        Drum(hertz, 28 / hertz)
            .MixIn(Noise(0.16f, seed).BandPass(hertz: 2400, toHertz: 600, sharpness: 0.7f).WithDecay(), level: 0.9f)
            .Saturate(2.2f)
            .LowPass(6000)
            .Normalize(1);

    /// <summary>
    /// The starting frequency is also the seed of the noise. The two fades fill the whole length
    /// without a steady part between them, so a whoosh of one second is fully faded in at 0.4
    /// seconds.
    /// </summary>
    private static Signal Whoosh(float seconds, float hertz, float toHertz) =>
        Noise(seconds, (int)hertz)
            .BandPass(hertz, toHertz, sharpness: 2)
            .LowPass(6000)
            .FadeInAndOut(seconds * 0.4f, seconds * 0.6f)
            .Normalize(1);

    /// <summary>
    /// Saturate comes after the decay and lifts quiet samples more than loud ones, so the tail
    /// stays audible for longer. It also sets the peak to tanh(2), about 0.96.
    /// </summary>
    private static Signal Rumble(float seconds) =>
        Noise(seconds, seed: 12).LowPass(hertz: 420, toHertz: 110).LowPass(500).WithDecay(0.015f).Saturate(2);

    /// <summary>
    /// The fire is normalized before the crackle is added, so that 0.4 is relative to its peak. The
    /// sum can therefore exceed 1.
    /// </summary>
    private static Signal FireSound(float seconds) =>
        Noise(seconds, seed: 13)
            .LowPass(hertz: 1800, toHertz: 350)
            .WithDecay(0.04f)
            .Normalize(1)
            .MixIn(Crackle(seconds, hertz: 2600, seed: 6), level: 0.4f);

    /// <summary>
    /// The tremolo lets the volume swing between 20 % and 100 %, 43 times per second, which chops
    /// the falling buzz into a rattle.
    /// </summary>
    private static Signal Sparks(float seconds) =>
        Oscillator(seconds, Glide(140, to: 85, seconds), Harmonics(140, n => 1 / MathF.Sqrt(n)))
            .Tremolo(hertz: 43, depth: 0.8f)
            .WithDecay()
            .Normalize(1)
            .MixIn(Crackle(seconds, hertz: 4200, seed: 7), level: 1);

    /// <summary>
    /// Each grain is centred between 0.6 and 1.6 times "hertz", so 2600 gives 1560 to 4160 Hz. Its
    /// noise seed comes from the shared generator, so the grains differ.
    /// </summary>
    private static Signal Crackle(float seconds, float hertz, int seed) =>
        ScatterGrains(seconds, grainsPerSecond: 110, seed, random =>
            Noise(0.014f, random.Next()).BandPass(hertz * (0.6f + random.NextSingle())).WithDecay(0.0005f)
        );

    private static Signal IceSound(float seconds) =>
        ScatterGrains(seconds, grainsPerSecond: 30, seed: 8, random =>
            MetalRing(2100 + 2300 * random.NextSingle(), seconds: 0.16f)
        );

    private static Signal Bubbles(float seconds) => ScatterGrains(seconds, grainsPerSecond: 22, seed: 9, random =>
        {
            // Each bubble starts between 260 and 680 Hz and rises to 2.2 times that within 0.09
            // seconds.
            float hertz = 260 + 420 * random.NextSingle();
            return Sine(0.09f, hertz, hertz * 2.2f).WithDecay(0.006f);
        });

    /// <summary>
    /// The second tone is slightly higher than the first, so the two beat against each other: at
    /// 200 Hz, about six times per second at the start.
    /// </summary>
    private static Signal Moan(float seconds, float hertz, float toHertz) =>
        Sine(seconds, hertz, toHertz)
            .Add(Sine(seconds, hertz * 1.03f, toHertz * 1.02f), gain: 0.8f)
            .Add(Sine(seconds, hertz * 1.5f, toHertz * 1.49f), gain: 0.5f)
            .Saturate(1.6f)
            .FadeInAndOut(seconds * 0.25f, seconds * 0.65f)
            .Normalize(1);

    /// <summary>
    /// Creates a growl. "from" and "to" are the frequencies of the voice in hertz at the beginning and at the end.
    /// </summary>
    /// <param name="throatHertz">
    /// Frequencies near this value are the loudest. A low value sounds like a large monster.
    /// </param>
    /// <param name="roughness">0 for a clear voice, and 1 for a very hoarse voice.</param>
    private static Signal Growl(float seconds, float from, float to, float throatHertz, float roughness)
    {
        var glide = Glide(from, to, seconds);
        // The two sines multiply to an uneven wobble of at most 5 % at full roughness. A roughness
        // of 0 removes the wobble, the noise and the tremolo.
        float Pitch(float time) => glide(time) * (1 + 0.05f * roughness * MathF.Sin(time * 173) * MathF.Sin(time * 59));
        var cords = Oscillator(seconds, Pitch, Harmonics(MathF.Max(from, to), n => 1f / n))
            .Add(Noise(seconds, (int)from), 0.7f * roughness)
            .Tremolo(19 + from / 12, 0.7f * roughness);
        // The two band filters work on copies. The low-pass filter may change "cords" itself
        // because it is the last to use it; moved further up, it would dull the other layers.
        return cords
            .Copy()
            .BandPass(throatHertz * 1.15f, throatHertz * 0.8f, sharpness: 3)
            .MixIn(cords.Copy().BandPass(throatHertz * 2.3f, throatHertz * 1.7f, sharpness: 4), level: 0.25f)
            .MixIn(cords.LowPass(from * 2), level: 0.3f)
            .Saturate(1.8f)
            .LowPass(4200)
            .FadeInAndOut(seconds * 0.15f, seconds * 0.55f)
            .Normalize(1);
    }

    /// <summary>
    /// Creates the shout of a crowd, such as "oh" or "ah". The pitch of each voice rises and then falls again. With a
    /// "rise" of 0.3, it rises by 30 %.
    /// </summary>
    /// <param name="vowel">Frequency in hertz that makes the voices sound like "oh" (430) or "ah" (700).</param>
    private static Signal Crowd(float seconds, float vowel, float rise, int seed)
    {
        var random = new Random(seed);
        float Roll(float least, float most) => float.Lerp(least, most, random.NextSingle());
        // The breath noise gets a peak of 2.5 because 36 voices with levels from 0.3 to 1 are
        // added to it. The last Normalize brings the sum back to 1.
        var sum = Noise(seconds, seed)
            .BandPass(vowel * 1.5f, sharpness: 0.8f)
            .FadeInAndOut(seconds * 0.08f, seconds * 0.7f)
            .Normalize(2.5f);
        for (int voice = 0; voice < 36; voice++)
        {
            var (own, hertz, size, wavering) = (
                seconds * Roll(least: 0.5f, most: 0.9f),
                Roll(least: 115, most: 340),
                Roll(least: 0.88f, most: 1.15f),
                Roll(least: 25, most: 45)
            );
            // The sine runs through half a turn during the voice, so with a rise of 0.3, a voice
            // of 200 Hz climbs to about 260 in the middle and returns. The second term adds a
            // waver of 1.2 %.
            float Pitch(float time) =>
                hertz * (1 + rise * MathF.Sin(MathF.PI * time / own) + 0.012f * MathF.Sin(time * wavering));
            var cords = Oscillator(own, Pitch, Harmonics(hertz * (1 + rise), n => 1f / n));
            var mouth = cords
                .Copy()
                .BandPass(vowel * size, sharpness: 3)
                .MixIn(cords.BandPass(vowel * 1.8f * size, sharpness: 4), level: 0.45f);
            // A voice starts within the first 80 % of the time it leaves free, so it ends before
            // the crowd does. With 2 seconds and a voice of 1.2, the latest start is 0.64.
            sum.MixIn(
                mouth.FadeInAndOut(own * 0.1f, own * 0.6f),
                Roll(least: 0.3f, most: 1),
                (seconds - own) * Roll(least: 0, most: 0.8f)
            );
        }

        return sum.LowPass(5000).Normalize(1);
    }

    private static Signal Applause(float seconds, int seed) =>
        ScatterGrains(seconds, grainsPerSecond: 120, seed, random =>
            Noise(0.03f, random.Next()).BandPass(850 + 1100 * random.NextSingle(), sharpness: 2).WithDecay(0.001f)
        );

    private static Signal Whistle(float from, float to) =>
        Sine(0.5f, from, to).FadeInAndOut(fadeInSeconds: 0.06f, fadeOutSeconds: 0.2f);

    /// <summary>Mixes many short sounds at random times. Later sounds are quieter.</summary>
    private static Signal ScatterGrains(float seconds, int grainsPerSecond, int seed, Func<Random, Signal> grain)
    {
        var random = new Random(seed);
        // The first grain starts at once and at full level, so the sound never begins with a gap.
        var sum = Silence(seconds).MixIn(grain(random), level: 1);
        for (int i = 0; i < seconds * grainsPerSecond; i++)
        {
            float share = random.NextSingle();
            // The share sets both the time and the upper limit of the level: at 0.75, the level
            // lies between 0.075 and 0.25. A grain that starts near the end makes the result
            // slightly longer than "seconds".
            sum.MixIn(grain(random), (1 - share) * (0.3f + 0.7f * random.NextSingle()), share * seconds);
        }

        return sum.Normalize(1);
    }

    private static Signal Chimes(string notes, float secondsApart, float ringSeconds) =>
        PlayNotes(notes, secondsApart, (hertz, _) =>
            Partials(
                hertz,
                seconds: ringSeconds,
                (Ratio: 1, Level: 1),
                (Ratio: 2, Level: 0.22f),
                (Ratio: 3, Level: 0.06f),
                (Ratio: 4.2f, Level: 0.05f)
            )
        );

    private static Signal Fanfare(string notes, float secondsApart, float holdSeconds)
    {
        // Notes less than 0.15 seconds apart are all held, so they pile up into a chord; slower
        // notes follow each other, and only the last is held.
        bool becomesChord = secondsApart < 0.15f;
        return PlayNotes(notes, secondsApart, (hertz, notesLeft) =>
        {
            bool isHeldUntilEnd = becomesChord || notesLeft == 0;
            // Held notes end together. With three notes 0.1 seconds apart and a hold of 0.5, the
            // first gets 0.8 seconds and the last, which starts 0.2 later, gets 0.6.
            return Horn(hertz, isHeldUntilEnd ? notesLeft * secondsApart + holdSeconds + 0.1f : secondsApart);
        });
    }

    private static Signal PlayNotes(string notes, float secondsApart, Func<float, int, Signal> playNote)
    {
        string[] names = notes.Split(' ');
        // The sum starts empty and grows with each note that is mixed in, so its length follows
        // from the notes.
        var sum = Silence(0);
        for (int i = 0; i < names.Length; i++)
        {
            int notesLeft = names.Length - 1 - i;
            // MixIn brings each note to the same peak. Overlapping notes can add up to more than
            // 1, which the Normalize at the end corrects.
            sum.MixIn(playNote(Notes.Hertz(Notes.Pitch(names[i])), notesLeft), level: 1, i * secondsApart);
        }
        return sum.Normalize(1);
    }
}
