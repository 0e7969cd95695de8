using System.Buffers.Binary;
using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace Orvane.Wire;

/// <summary>
/// Converts documents to the binary format of data files and back. Each value begins with a <see cref="Tag"/>, a byte
/// that says what follows.
/// </summary>
public static class TagForm
{
    // Objects and arrays that are nested more deeply are refused, because reading them could overflow the stack.
    private const int MaxDepth = 64;

    private enum Tag : byte
    {
        Array = 1,
        Object,
        Text,
        Integer,
        Double,
        Boolean,
        Float,
    }

    public static byte[] Write(JsonNode document)
    {
        using var bytes = new MemoryStream();
        Write(new BinaryWriter(bytes), document);
        return bytes.ToArray();
    }

    /// <summary>Restores a document from its bytes.</summary>
    /// <exception cref="InvalidDataException">The bytes are incomplete or have an unknown tag.</exception>
    public static JsonNode Read(ReadOnlySpan<byte> bytes) => new Reader(bytes).ReadNode(depth: 0);

    /// <summary>Writes a value, with all of its elements or members.</summary>
    private static void Write(BinaryWriter writer, JsonNode node)
    {
        if (node.Kind == JsonKind.Scalar)
        {
            WriteScalar(writer, node.Text);
            return;
        }

        if (node.Kind == JsonKind.Array)
        {
            writer.Write((byte)Tag.Array);
            writer.Write(node.Count);
            foreach (var element in node)
                Write(writer, element);

            return;
        }

        writer.Write((byte)Tag.Object);
        writer.Write(node.Count);
        foreach (var (name, member) in node.Members)
        {
            writer.Write(name);
            Write(writer, member);
        }
    }

    /// <summary>
    /// Writes a text in the shortest way. It is stored as a number only if reading that number gives exactly the same
    /// text.
    /// </summary>
    private static void WriteScalar(BinaryWriter writer, string text)
    {
        if (int.TryParse(text, CultureInfo.InvariantCulture, out var integer) && FieldText.Format(integer) == text)
        {
            writer.Write((byte)Tag.Integer);
            writer.Write(integer);
        }
        else if (float.TryParse(text, CultureInfo.InvariantCulture, out var single) && FieldText.Format(single) == text)
        {
            writer.Write((byte)Tag.Float);
            writer.Write(single);
        }
        else if (double.TryParse(text, CultureInfo.InvariantCulture, out var wide) && FieldText.Format(wide) == text)
        {
            writer.Write((byte)Tag.Double);
            writer.Write(wide);
        }
        else if (text is "true" or "false")
        {
            writer.Write((byte)Tag.Boolean);
            writer.Write(text == "true");
        }
        else
        {
            writer.Write((byte)Tag.Text);
            writer.Write(text);
        }
    }

    /// <summary>Reads a document from bytes.</summary>
    // PERF: AggressiveOptimization compiles the methods below with all optimisations at once. They are needed mostly
    // when the game starts, which is too early for the runtime to optimise them by itself.
    private ref struct Reader(ReadOnlySpan<byte> bytes)
    {
        private const int MaxInitialCapacity = 1024;
        private const int MaxCachedTexts = 1 << 16;

        // PERF: a cache of texts. Rows of a table repeat the column names and most of the values, and scalars never
        // change, so equal texts can share one node. The index is the hash of the text. Start and length say where the
        // text was first found in the document.
        private readonly (int Start, int Length, JsonNode? Node)[] cachedTexts = new (int, int, JsonNode?)[
            Math.Min(BitOperations.RoundUpToPowerOf2((uint)(bytes.Length / 16) + 1), MaxCachedTexts)
        ];

        private readonly ReadOnlySpan<byte> document = bytes;

        // The member names of all objects that are being read. Those of the innermost object are at the end.
        private readonly List<string> names = [];

        // The bytes that have not been read yet.
        private ReadOnlySpan<byte> rest = bytes;
        private JsonNode? lastObject;

        /// <summary>Reads the next value.</summary>
        /// <param name="depth">Number of objects and arrays that contain the value.</param>
        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        public JsonNode ReadNode(int depth)
        {
            if (depth > MaxDepth)
                throw CreateDamagedException("nested too deeply");

            var tag = (Tag)ReadBytes(1)[0];
            return tag switch
            {
                Tag.Array => ReadArray(depth),
                Tag.Object => ReadObject(depth),
                Tag.Text => ReadText(),
                Tag.Integer => CreateNumber(BinaryPrimitives.ReadInt32LittleEndian(ReadBytes(sizeof(int)))),
                Tag.Double => CreateNumber(BinaryPrimitives.ReadDoubleLittleEndian(ReadBytes(sizeof(double)))),
                Tag.Boolean => JsonNode.Scalar(ReadBytes(1)[0] != 0 ? "true" : "false"),
                Tag.Float => CreateNumber(BinaryPrimitives.ReadSingleLittleEndian(ReadBytes(sizeof(float)))),
                _ => throw new InvalidDataException($"Error deserializing JSON. Unknown tag: {(byte)tag}"),
            };
        }

        private static JsonNode CreateNumber(object value) => JsonNode.Scalar(FieldText.Format(value));

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private static uint ComputeHash(ReadOnlySpan<byte> text)
        {
            var hash = 0u;
            for (; text.Length >= sizeof(uint); text = text[sizeof(uint)..])
                hash = BitOperations.Crc32C(hash, BinaryPrimitives.ReadUInt32LittleEndian(text));

            foreach (var character in text)
                hash = BitOperations.Crc32C(hash, character);

            return hash;
        }

        private static InvalidDataException CreateDamagedException(string problem) =>
            new("The document is " + $"{problem}.");

        private JsonNode ReadArray(int depth)
        {
            var array = JsonNode.Array();
            var count = ReadCount();
            for (var i = 0; i < count; i++)
                array.Add(ReadNode(depth + 1));

            return array;
        }

        /// <summary>Reads an object. If it has the same member names as the previous object, both share them.</summary>
        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        private JsonNode ReadObject(int depth)
        {
            var count = ReadCount();
            var firstName = names.Count;

            // A damaged file can claim any number of members, so only a reasonable number is reserved in advance.
            var values = new List<JsonNode>(Math.Min(count, MaxInitialCapacity));
            for (var i = 0; i < count; i++)
            {
                names.Add(ReadText().Text);
                values.Add(ReadNode(depth + 1));
            }

            var ownNames = CollectionsMarshal.AsSpan(names)[firstName..];
            lastObject = JsonNode.Object(ownNames, values, previousRow: lastObject);
            names.RemoveRange(firstName, count);
            return lastObject;
        }

        /// <summary>Reads the number of elements or members. Each of them has at least one byte.</summary>
        private int ReadCount()
        {
            var count = BinaryPrimitives.ReadInt32LittleEndian(ReadBytes(sizeof(int)));
            if (count < 0 || count > rest.Length)
                throw CreateDamagedException("cut off");

            return count;
        }

        /// <summary>Reads a text. Takes its node from the cache if the same text was read before.</summary>
        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        private JsonNode ReadText()
        {
            var text = ReadBytes(ReadTextLength());
            ref var cached = ref cachedTexts[ComputeHash(text) & (cachedTexts.Length - 1)];

            // Different texts can have the same hash. The cache keeps the last one of them.
            var isCached = cached.Node != null && text.SequenceEqual(document.Slice(cached.Start, cached.Length));
            if (!isCached)
            {
                var start = document.Length - rest.Length - text.Length;
                cached = (start, text.Length, JsonNode.Scalar(Encoding.UTF8.GetString(text)));
            }

            return cached.Node!;
        }

        /// <summary>
        /// Reads the length of a text as <see cref="BinaryWriter"/> writes it: seven bits in each byte, the lowest ones
        /// first. The highest bit says whether another byte follows.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private int ReadTextLength()
        {
            const int bitsPerByte = 7;
            const int maxBytes = 5;
            const int valueMask = 0x7F;

            var length = 0;
            for (var shift = 0; shift < maxBytes * bitsPerByte; shift += bitsPerByte)
            {
                var next = ReadBytes(1)[0];
                length |= (next & valueMask) << shift;
                if (next <= valueMask)
                    return length;
            }

            throw CreateDamagedException("wrong in the length of a text");
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private ReadOnlySpan<byte> ReadBytes(int count)
        {
            // The conversion to uint makes a negative count very large, so that one comparison is enough.
            if ((uint)count > (uint)rest.Length)
                throw CreateDamagedException("cut off");

            var read = rest[..count];
            rest = rest[count..];
            return read;
        }
    }
}
