/*
 * Builds WAV files in memory, as 16-bit mono or as IMA ADPCM with 4 bits a sample. Chunk writes a
 * name, a size and a body, and Riff wraps the chunks in an outer one. For music, CompressedLoop
 * stretches each channel to whole blocks, then draws words in turn from one AdpcmEncoder per
 * channel.
 */
using System.Text;

namespace Orvane.Art.Sounds;

internal static class WavFile
{
    private const int BlockBytesPerChannel = 512;
    /// <summary>
    /// A block has a 4-byte header that holds one sample, then 508 bytes with two samples each:
    /// 1017.
    /// </summary>
    private const int BlockSamples = (BlockBytesPerChannel - 4) * 2 + 1;

    /// <summary>
    /// Fixed by the IMA ADPCM standard. Decoders use the same table, so no value may change.
    /// </summary>
    private static readonly int[] ImaAdpcmStepSizes =
    [
        7,
        8,
        9,
        10,
        11,
        12,
        13,
        14,
        16,
        17,
        19,
        21,
        23,
        25,
        28,
        31,
        34,
        37,
        41,
        45,
        50,
        55,
        60,
        66,
        73,
        80,
        88,
        97,
        107,
        118,
        130,
        143,
        157,
        173,
        190,
        209,
        230,
        253,
        279,
        307,
        337,
        371,
        408,
        449,
        494,
        544,
        598,
        658,
        724,
        796,
        876,
        963,
        1060,
        1166,
        1282,
        1411,
        1552,
        1707,
        1878,
        2066,
        2272,
        2499,
        2749,
        3024,
        3327,
        3660,
        4026,
        4428,
        4871,
        5358,
        5894,
        6484,
        7132,
        7845,
        8630,
        9493,
        10442,
        11487,
        12635,
        13899,
        15289,
        16818,
        18500,
        20350,
        22385,
        24623,
        27086,
        29794,
        32767,
    ];

    public static byte[] Uncompressed(float[] samples) =>
        Riff(
            Chunk("fmt ", file =>
                Format(file, tag: 1, channels: 1, bytesASecond: Signal.Rate * 2, blockBytes: 2, bits: 16)
            ),
            Chunk("data", file => Array.ForEach(samples, sample => file.Write(ToShort(sample))))
        );

    /// <summary>Returns a sound file in the compressed format IMA ADPCM.</summary>
    public static byte[] CompressedLoop(float[][] channels)
    {
        // Rounds to the nearest whole block, so that no padding interrupts the loop: 10000 samples
        // give 10 blocks, or 10170 samples. Fewer than 509 samples give none.
        int blocks = (channels[0].Length + BlockSamples / 2) / BlockSamples;
        int blockBytes = BlockBytesPerChannel * channels.Length;
        var coders = Array.ConvertAll(channels, channel => new AdpcmEncoder(
            StretchLoop(channel, blocks * BlockSamples)
        ));
        return Riff(Chunk("fmt ", file =>
            {
                Format(
                    file,
                    tag: 17,
                    channels: channels.Length,
                    bytesASecond: Signal.Rate * blockBytes / BlockSamples,
                    blockBytes,
                    bits: 4
                );
                // Size of the extra format data: the two bytes of the next value.
                file.Write((short)2);
                file.Write((short)BlockSamples);
            }), Chunk("fact", file => file.Write(blocks * BlockSamples)), Chunk("data", file =>
            {
                // Channels alternate word by word. A block has 128 words per channel: one header
                // and 127 words of eight samples.
                for (int word = 0; word < blocks * BlockBytesPerChannel / 4; word++)
                {
                    bool isHeader = word % (BlockBytesPerChannel / 4) == 0;
                    foreach (var coder in coders)
                        file.Write(isHeader ? coder.NextBlockHeader() : coder.NextEightSamples());
                }
            }));
    }

    private static short ToShort(float sample) => (short)MathF.Round(Math.Clamp(sample, -1, 1) * short.MaxValue);

    private static short[] StretchLoop(float[] loop, int sampleCount)
    {
        var stretched = new short[sampleCount];
        for (int i = 0; i < sampleCount; i++)
        {
            // The cast to double comes first, because the product could overflow an int.
            double place = (double)i * loop.Length / sampleCount;
            stretched[i] = ToShort(Interpolate((int)place, (float)(place % 1)));
        }
        return stretched;

        // Use cubic interpolation, because linear interpolation would make high tones too quiet.
        float Interpolate(int index, float share)
        {
            float before = SampleAt(index - 1);
            float from = SampleAt(index);
            float to = SampleAt(index + 1);
            float after = SampleAt(index + 2);
            // A Catmull-Rom curve: share 0 gives from, share 1 gives to. It can overshoot: 0, 1,
            // 1, 0 give 1.125 halfway, which ToShort clamps.
            float curve = 2 * before - 5 * from + 4 * to - after + share * (3 * (from - to) + after - before);
            return from + 0.5f * share * (to - before + share * curve);
        }

        // Wraps around, so the end blends into the start. Adding the length keeps index -1 from
        // giving a negative remainder.
        float SampleAt(int index) => loop[(index + loop.Length) % loop.Length];
    }

    /// <summary>
    /// Writes 16 bytes. BinaryWriter picks the width from the type, so the casts matter.
    /// </summary>
    private static void Format(BinaryWriter file, short tag, int channels, int bytesASecond, int blockBytes, short bits)
    {
        file.Write(tag);
        file.Write((short)channels);
        file.Write(Signal.Rate);
        file.Write(bytesASecond);
        file.Write((short)blockBytes);
        file.Write(bits);
    }

    private static byte[] Riff(params byte[][] chunks) => Chunk("RIFF", file =>
        {
            file.Write("WAVE"u8);
            Array.ForEach(chunks, file.Write);
        });

    /// <summary>
    /// The name needs four ASCII characters, and the size excludes these eight header bytes. Bodies
    /// must have an even length, because no padding is added.
    /// </summary>
    private static byte[] Chunk(string name, Action<BinaryWriter> fill)
    {
        var body = new MemoryStream();
        fill(new BinaryWriter(body));
        return [.. Encoding.ASCII.GetBytes(name), .. BitConverter.GetBytes((int)body.Length), .. body.ToArray()];
    }

    /// <summary>
    /// Tracks the value a decoder would have, so that errors do not add up. Call NextBlockHeader
    /// first, then NextEightSamples 127 times, for each block.
    /// </summary>
    private sealed class AdpcmEncoder(short[] samples)
    {
        private int next;
        private int decodedValue;
        private int stepIndex;

        public uint NextBlockHeader()
        {
            decodedValue = samples[next++];
            // The cast to ushort keeps a negative sample from filling the upper bits, which hold
            // the step index.
            return (uint)((ushort)decodedValue | stepIndex << 16);
        }

        public uint NextEightSamples()
        {
            uint word = 0;
            for (int i = 0; i < 8; i++)
            {
                int stepSize = ImaAdpcmStepSizes[stepIndex];
                int difference = samples[next++] - decodedValue;
                bool isNegative = difference < 0;

                const int maxQuarterSteps = 7;
                int quarterSteps = Math.Min(Math.Abs(difference) * 4 / stepSize, maxQuarterSteps);
                // Repeats the decoder's rounding, so do not merge the shifts. Step 7 and
                // difference 10 give 5 quarter steps and 0 + 7 + 0 + 1 = 8.
                int decodedDifference =
                    (stepSize >> 3)
                    + (quarterSteps >> 2) * stepSize
                    + (quarterSteps >> 1 & 1) * (stepSize >> 1)
                    + (quarterSteps & 1) * (stepSize >> 2);
                decodedValue += isNegative ? -decodedDifference : decodedDifference;
                decodedValue = Math.Clamp(decodedValue, short.MinValue, short.MaxValue);

                // Small differences shrink the step by one index; 4 to 7 quarter steps raise it by
                // 2, 4, 6 or 8.
                stepIndex += quarterSteps < 4 ? -1 : (quarterSteps - 3) * 2;
                stepIndex = Math.Clamp(stepIndex, 0, ImaAdpcmStepSizes.Length - 1);

                const uint signBit = 8;
                uint nibble = (uint)quarterSteps | (isNegative ? signBit : 0);
                // The first sample goes into the lowest four bits.
                word |= nibble << 4 * i;
            }

            return word;
        }
    }
}
