using System.Buffers.Binary;
using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace Orvane.Wire;

/// <summary>The binary form of a document: one tag byte a node, then its content.</summary>
public static class TagForm
{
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

    /// <exception cref="InvalidDataException">The bytes are cut off or hold an unknown tag.</exception>
    public static JsonNode Read(ReadOnlySpan<byte> bytes) => new Reader(bytes).Node(0);

    private static void Write(BinaryWriter writer, JsonNode node)
    {
        if (node.Kind == JsonKind.Scalar)
        {
            WriteScalar(writer, node.Text);
            return;
        }

        writer.Write((byte)(node.Kind == JsonKind.Array ? Tag.Array : Tag.Object));
        writer.Write(node.Count);
        if (node.Kind == JsonKind.Array)
        {
            foreach (var element in node)
                Write(writer, element);
        }

        foreach (var (name, member) in node.Members)
        {
            writer.Write(name);
            Write(writer, member);
        }
    }

    // A number is stored as one only when it gives back exactly the same text.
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

    // PERF: tables are read once, at the start, before the runtime would get round to optimising this.
    private ref struct Reader(ReadOnlySpan<byte> bytes)
    {
        private const int WidestRow = 1024;
        private const int TextsRemembered = 1 << 16;

        // PERF: every row of a table repeats the column names and most values; scalars never change, so equal ones are
        // shared.
        private readonly (int Start, int Length, JsonNode? Node)[] texts = new (int, int, JsonNode?)[
            Math.Min(BitOperations.RoundUpToPowerOf2((uint)(bytes.Length / 16) + 1), TextsRemembered)
        ];

        private readonly ReadOnlySpan<byte> whole = bytes;
        private readonly List<string> names = [];
        private ReadOnlySpan<byte> rest = bytes;
        private JsonNode? lastObject;

        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        public JsonNode Node(int depth) =>
            depth > MaxDepth
                ? throw Damaged("nested too deeply")
                : (Tag)Take(1)[0] switch
                {
                    Tag.Array => Elements(depth),
                    Tag.Object => Members(depth),
                    Tag.Text => Text(),
                    Tag.Integer => Number(BinaryPrimitives.ReadInt32LittleEndian(Take(4))),
                    Tag.Double => Number(BinaryPrimitives.ReadDoubleLittleEndian(Take(8))),
                    Tag.Boolean => JsonNode.Scalar(Take(1)[0] != 0 ? "true" : "false"),
                    Tag.Float => Number(BinaryPrimitives.ReadSingleLittleEndian(Take(4))),
                    var unknown => throw new InvalidDataException(
                        $"Error deserializing JSON. Unknown tag: {(byte)unknown}"
                    ),
                };

        private static JsonNode Number(object value) => JsonNode.Scalar(FieldText.Format(value));

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private static uint Hash(ReadOnlySpan<byte> text)
        {
            var hash = 0u;
            for (; text.Length >= 4; text = text[4..])
                hash = BitOperations.Crc32C(hash, BinaryPrimitives.ReadUInt32LittleEndian(text));

            foreach (var code in text)
                hash = BitOperations.Crc32C(hash, code);

            return hash;
        }

        private static InvalidDataException Damaged(string how) => new($"The document is {how}.");

        private JsonNode Elements(int depth)
        {
            var node = JsonNode.Array();
            for (var left = Count(); left > 0; left--)
                node.Add(Node(depth + 1));

            return node;
        }

        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        private JsonNode Members(int depth)
        {
            var count = Count();
            var first = names.Count;
            var values = new List<JsonNode>(Math.Min(count, WidestRow));
            for (var left = count; left > 0; left--)
            {
                names.Add(Text().Text);
                values.Add(Node(depth + 1));
            }

            lastObject = JsonNode.Object(CollectionsMarshal.AsSpan(names)[first..], values, lastObject);
            names.RemoveRange(first, count);
            return lastObject;
        }

        private int Count()
        {
            var count = BinaryPrimitives.ReadInt32LittleEndian(Take(4));
            return count >= 0 && count <= rest.Length ? count : throw Damaged("cut off");
        }

        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        private JsonNode Text()
        {
            var utf8 = Take(TextLength());
            ref var known = ref texts[Hash(utf8) & (texts.Length - 1)];
            if (known.Node == null || !utf8.SequenceEqual(whole.Slice(known.Start, known.Length)))
            {
                known = (
                    whole.Length - rest.Length - utf8.Length,
                    utf8.Length,
                    JsonNode.Scalar(Encoding.UTF8.GetString(utf8))
                );
            }

            return known.Node!;
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private int TextLength()
        {
            var length = 0;
            for (var shift = 0; shift < 35; shift += 7)
            {
                var group = Take(1)[0];
                length |= (group & 0x7F) << shift;
                if (group < 0x80)
                    return length;
            }

            throw Damaged("wrong in the length of a text");
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private ReadOnlySpan<byte> Take(int count)
        {
            var taken = (uint)count <= (uint)rest.Length ? rest[..count] : throw Damaged("cut off");
            rest = rest[count..];
            return taken;
        }
    }
}
