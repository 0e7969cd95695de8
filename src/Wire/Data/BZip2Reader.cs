using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using ICSharpCode.SharpZipLib.BZip2;

namespace Orvane.Wire;

/// <summary>Unpacks a BZip2 stream that lies wholly in memory.</summary>
// PERF: the package's reader makes several calls for every byte, and the tables are opened before the runtime has optimised them.
internal sealed class BZip2Reader
{
    private const int SymbolsInGroup = 50;
    private const int LongestCode = 20;
    private const int Lookahead = 10;
    private const int BlockSizeUnit = 100_000;
    private const int UsualRatio = 40;
    private const int Walkers = 16;
    private const int Spacing = 512;
    private const int LargestOutput = 1 << 30;

    private static readonly uint[] CrcTable = [.. Enumerable.Range(0, 256).Select(CrcOfByte)];

    private readonly byte[] packed;
    private long position;

    // A block's sorted bytes, each in the low 8 bits of an entry; the rest of the entry later leads to the next one.
    private uint[] block = [];
    private byte[] trail = [];
    private byte[] output = [];
    private int written;

    private BZip2Reader(byte[] packed) => this.packed = packed;

    /// <exception cref="InvalidDataException">The stream is damaged or cut off.</exception>
    public static ReadOnlySpan<byte> Unpack(byte[] packed)
    {
        var reader = new BZip2Reader(packed);
        if (reader.ReadStream())
            return reader.output.AsSpan(0, reader.written);

        using var unpacked = new MemoryStream();
        BZip2.Decompress(new MemoryStream(packed), unpacked, isStreamOwner: false);
        return unpacked.ToArray();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static void Require(bool sound)
    {
        if (!sound)
            throw Damaged();
    }

    private static InvalidDataException Damaged() => new("The packed stream is damaged or cut off.");

    private static uint CrcOfByte(int value)
    {
        var crc = (uint)value << 24;
        for (var bit = 0; bit < 8; bit++)
            crc = (crc << 1) ^ (crc >> 31 == 0 ? 0 : 0x04C11DB7u);

        return crc;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static byte MoveToFront(Span<byte> order, int place)
    {
        var value = order[place];
        order[..place].CopyTo(order[1..]);
        return order[0] = value;
    }

    /// <summary>False at a randomised block, which the package writes for very monotonous data and reads itself.</summary>
    private bool ReadStream()
    {
        Require(packed is [(byte)'B', (byte)'Z', (byte)'h', >= (byte)'1' and <= (byte)'9', ..]);
        position = 32;
        for (var streamCrc = 0u; ;)
        {
            var (mark, crc) = ((Take(24), Take(24)), ((uint)Take(16) << 16) | (uint)Take(16));
            if (mark != (0x314159, 0x265359))
            {
                Require(mark == (0x177245, 0x385090) && crc == streamCrc);
                return true;
            }

            if (Take(1) == 1)
                return false;

            var origin = Take(24);
            var counts = new int[256];
            var length = ReadSortedBytes(counts);
            Require(origin < length);
            Link(length, counts);
            var first = (int)(block[origin] >> 8);
            var stretches = Walk(first, length);
            Require(WriteOut(stretches, stretches[first / Spacing], length) == crc);
            streamCrc = uint.RotateLeft(streamCrc, 1) ^ crc;
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private int Peek(int bits)
    {
        var rest = packed.AsSpan((int)(position >> 3));
        var word = rest.Length >= 4 ? BinaryPrimitives.ReadUInt32BigEndian(rest) : LastWord(rest, bits);
        return (int)(word << (int)(position & 7) >> (32 - bits));
    }

    private uint LastWord(ReadOnlySpan<byte> rest, int bits)
    {
        Require(position + bits <= packed.Length * 8L);
        Span<byte> padded = [0, 0, 0, 0];
        rest.CopyTo(padded);
        return BinaryPrimitives.ReadUInt32BigEndian(padded);
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private int Take(int bits)
    {
        var value = Peek(bits);
        position += bits;
        return value;
    }

    private byte[] ReadUsedBytes()
    {
        List<byte> used = [];
        var ranges = Take(16);
        for (var value = 0; value < 256; value++)
        {
            if ((ranges & (0x8000 >> (value / 16))) != 0 && Take(1) == 1)
                used.Add((byte)value);
        }

        Require(used.Count > 0);
        return [.. used];
    }

    /// <summary>For every group of symbols, the number of the code that it is written in.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private byte[] ReadSelectors(int codeCount)
    {
        Span<byte> order = [0, 1, 2, 3, 4, 5, 6];
        var selectors = new byte[Take(15)];
        foreach (ref var selector in selectors.AsSpan())
        {
            var place = 0;
            while (Take(1) == 1)
                Require(++place < codeCount);

            selector = MoveToFront(order, place);
        }

        return selectors;
    }

    private Code ReadCode(int symbolCount)
    {
        var lengths = new int[symbolCount];
        var length = Take(5);
        for (var symbol = 0; symbol < symbolCount; symbol++)
        {
            while (Take(1) == 1)
                length += Take(1) == 0 ? 1 : -1;

            Require(length is >= 1 and <= LongestCode);
            lengths[symbol] = length;
        }

        return new Code(lengths);
    }

    /// <summary>Fills the block, counts how often each byte occurs in it, and gives its length.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private int ReadSortedBytes(int[] counts)
    {
        var order = ReadUsedBytes();
        var codes = new Code[Take(3)];
        Require(codes.Length >= 2);
        var selectors = ReadSelectors(codes.Length);
        for (var i = 0; i < codes.Length; i++)
            codes[i] = ReadCode(order.Length + 2);

        // Symbols 0 and 1 are the digits of a count of the front byte, the last ends the block, the others bring a byte to the front.
        var (entries, length, digit) = (block, 0, 0);
        foreach (var selector in selectors)
        {
            var code = codes[selector];
            for (var left = SymbolsInGroup; left > 0; left--)
            {
                var (symbol, bits) = code.Find(Peek(LongestCode));
                position += bits;
                if (symbol > order.Length)
                    return length;

                var (value, run) = symbol < 2 ? (order[0], (symbol + 1) << digit) : (MoveToFront(order, symbol - 1), 1);
                digit = symbol < 2 ? digit + 1 : 0;
                if (run > entries.Length - length)
                    entries = GrowBlock(length + (long)run);

                counts[value] += run;
                for (; run > 0; run--)
                    entries[length++] = value;
            }
        }

        throw Damaged();
    }

    // PERF: every file states the greatest block size, however little it holds; a few such blocks set off a full collection.
    private uint[] GrowBlock(long needed)
    {
        var stated = (packed[3] - '0') * BlockSizeUnit;
        Require(needed <= stated);
        Array.Resize(ref block, (int)Math.Min(stated, Math.Max(4 * needed, packed.Length * (long)UsualRatio)));
        return block;
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void Link(int length, int[] counts)
    {
        var next = new int[256];
        for (var value = 1; value < next.Length; value++)
            next[value] = next[value - 1] + counts[value - 1];

        var entries = block.AsSpan(0, length);
        for (var i = 0; i < entries.Length; i++)
            entries[next[(byte)entries[i]]++] |= (uint)i << 8;
    }

    /// <summary>Follows the links from evenly spaced entries, each up to the next such entry, noting the bytes in the trail.</summary>
    // PERF: every link is a cache miss. One walk waits for each in turn; several that take turns wait for them together.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private Stretch[] Walk(int first, int length)
    {
        var (entries, offset) = (block, (uint)first % Spacing);
        var stretches = new Stretch[(length - offset + Spacing - 1) / Spacing];
        Span<(int Stretch, uint At)> walkers = stackalloc (int, uint)[Walkers];
        walkers.Fill((-1, 0));
        for (int step = 0, begun = 0, ended = 0; ended < stretches.Length; step++)
        {
            ref var walker = ref walkers[step % Walkers];
            if (walker.Stretch < 0)
            {
                if (begun == stretches.Length)
                    continue;

                walker = (begun, ((uint)begun * Spacing) + offset);
                stretches[begun++].FirstStep = step;
            }

            if (step >= trail.Length)
                Array.Resize(ref trail, 2 * Math.Max(step, length));

            var entry = entries[walker.At];
            (trail[step], walker.At) = ((byte)entry, entry >> 8);
            if (walker.At % Spacing == offset)
            {
                (stretches[walker.Stretch].LastStep, stretches[walker.Stretch].Next) = (step, (int)(walker.At / Spacing));
                walker.Stretch = -1;
                ended++;
            }
        }

        return stretches;
    }

    /// <summary>Joins the stretches, spells out the runs (four equal bytes, then how many more) and gives the checksum.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private uint WriteOut(Stretch[] stretches, Stretch stretch, int length)
    {
        var (bytes, table, target, at) = (trail, CrcTable, output, written);
        var (crc, previous, equal) = (uint.MaxValue, (byte)0, 0);
        for (; length > 0; stretch = stretches[stretch.Next])
        {
            for (var step = stretch.FirstStep; step <= stretch.LastStep && length > 0; step += Walkers, length--)
            {
                if (target.Length - at <= byte.MaxValue)
                    target = Enlarge(at);

                var value = bytes[step];
                if (equal < 4)
                {
                    equal = value == previous ? equal + 1 : 1;
                    target[at++] = previous = value;
                    crc = (crc << 8) ^ table[(crc >> 24) ^ value];
                    continue;
                }

                for (equal = 0; value > 0; value--)
                {
                    target[at++] = previous;
                    crc = (crc << 8) ^ table[(crc >> 24) ^ previous];
                }
            }
        }

        written = at;
        return ~crc;
    }

    private byte[] Enlarge(int used)
    {
        Require(used < LargestOutput);
        var larger = GC.AllocateUninitializedArray<byte>((int)Math.Min(Math.Max(2L * used, 16L * packed.Length), LargestOutput) + 1024);
        output.AsSpan(0, used).CopyTo(larger);
        return output = larger;
    }

    private record struct Stretch(int FirstStep, int LastStep, int Next);

    /// <summary>A prefix code: words are handed out in rising order, shorter ones first.</summary>
    private sealed class Code
    {
        // The words, stretched to the greatest length, with what each stands for; and where to begin looking, by a word's first bits.
        private readonly (int End, int Symbol, int Bits)[] words;
        private readonly short[] firstCandidate = new short[1 << Lookahead];

        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        public Code(int[] lengths)
        {
            words = new (int, int, int)[lengths.Length];
            var (count, end, prefix) = (0, 0, 0);
            for (var bits = 1; bits <= LongestCode; bits++)
            {
                for (var symbol = 0; symbol < lengths.Length; symbol++)
                {
                    if (lengths[symbol] != bits)
                        continue;

                    end += 1 << (LongestCode - bits);
                    Require(end <= 1 << LongestCode);
                    for (; prefix << (LongestCode - Lookahead) < end; prefix++)
                        firstCandidate[prefix] = (short)count;

                    words[count++] = (end, symbol, bits);
                }
            }
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public (int Symbol, int Bits) Find(int ahead)
        {
            int candidate = firstCandidate[ahead >> (LongestCode - Lookahead)];
            while (words[candidate].End <= ahead)
                Require(++candidate < words.Length);

            return (words[candidate].Symbol, words[candidate].Bits);
        }
    }
}
