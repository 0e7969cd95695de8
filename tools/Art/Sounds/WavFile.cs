using System.Text;

namespace Orvane.Art.Sounds;

/// <summary>
/// Writes WAV files: short sounds as plain 16-bit samples, music as IMA ADPCM, which is a quarter of the size.
/// </summary>
internal static class WavFile
{
    private const int BlockBytesAChannel = 512;
    private const int BlockSamples = (BlockBytesAChannel - 4) * 2 + 1;

    private static readonly int[] Steps =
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

    public static byte[] Plain(float[] samples) =>
        Riff(
            Chunk("fmt ", file =>
                Format(file, tag: 1, channels: 1, bytesASecond: Signal.Rate * 2, blockBytes: 2, bits: 16)
            ),
            Chunk("data", file => Array.ForEach(samples, sample => file.Write(Whole(sample))))
        );

    /// <summary>
    /// For a loop: it is stretched by a few milliseconds to fill its last block, since padding would be heard at the
    /// seam.
    /// </summary>
    public static byte[] PackedLoop(float[][] channels)
    {
        int blocks = (channels[0].Length + BlockSamples / 2) / BlockSamples;
        int blockBytes = BlockBytesAChannel * channels.Length;
        var coders = Array.ConvertAll(channels, channel => new Coder(Stretched(channel, blocks * BlockSamples)));
        return Riff(Chunk("fmt ", file =>
            {
                Format(file, tag: 17, channels.Length, Signal.Rate * blockBytes / BlockSamples, blockBytes, bits: 4);
                file.Write((short)2);
                file.Write((short)BlockSamples);
            }), Chunk("fact", file => file.Write(blocks * BlockSamples)), Chunk("data", file =>
            {
                for (int word = 0; word < blocks * BlockBytesAChannel / 4; word++)
                {
                    foreach (var coder in coders)
                        file.Write(word % (BlockBytesAChannel / 4) == 0 ? coder.BlockHeader() : coder.EightSamples());
                }
            }));
    }

    private static short Whole(float sample) => (short)MathF.Round(Math.Clamp(sample, -1, 1) * short.MaxValue);

    private static short[] Stretched(float[] loop, int count) =>
        [
            .. Enumerable
                .Range(0, count)
                .Select(i => (double)i * loop.Length / count)
                .Select(place =>
                {
                    // Cubic, since the straight line between two samples would dull the treble in slow waves.
                    float At(int offset) => loop[((int)place + offset + loop.Length) % loop.Length];
                    float t = (float)(place % 1);
                    float curve =
                        2 * At(-1) - 5 * At(0) + 4 * At(1) - At(2) + t * (3 * (At(0) - At(1)) + At(2) - At(-1));
                    return Whole(At(0) + 0.5f * t * (At(1) - At(-1) + t * curve));
                }),
        ];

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

    private static byte[] Chunk(string name, Action<BinaryWriter> fill)
    {
        var body = new MemoryStream();
        fill(new BinaryWriter(body));
        return [.. Encoding.ASCII.GetBytes(name), .. BitConverter.GetBytes((int)body.Length), .. body.ToArray()];
    }

    /// <summary>
    /// Follows one channel as the player's decoder will, and tells it in four bits a sample how to stay near.
    /// </summary>
    private sealed class Coder(short[] samples)
    {
        private int next;
        private int value;
        private int stepIndex;

        public uint BlockHeader()
        {
            value = samples[next++];
            return (uint)((ushort)value | stepIndex << 16);
        }

        public uint EightSamples()
        {
            uint word = 0;
            for (int i = 0; i < 8; i++)
            {
                int step = Steps[stepIndex];
                int miss = samples[next++] - value;
                int size = Math.Min(Math.Abs(miss) * 4 / step, 7);
                int move = (step >> 3) + (size >> 2) * step + (size >> 1 & 1) * (step >> 1) + (size & 1) * (step >> 2);
                value = Math.Clamp(value + (miss < 0 ? -move : move), short.MinValue, short.MaxValue);
                stepIndex = Math.Clamp(stepIndex + (size < 4 ? -1 : (size - 3) * 2), 0, Steps.Length - 1);
                word |= (uint)(size | (miss < 0 ? 8 : 0)) << 4 * i;
            }

            return word;
        }
    }
}
