using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Orvane.Wire;

/// <summary>Converts documents to JSON text and back.</summary>
internal static class JsonText
{
    private static readonly JsonReaderOptions ReaderOptions = new() { AllowTrailingCommas = true };

    // The default encoder would escape the "+" of base64 and all Korean text. Escaping is only needed for text inside
    // web pages, and this text is never put into one.
    private static readonly JsonWriterOptions WriterOptions = new()
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    /// <summary>Reads a document. Returns null if the text does not begin with an object or array.</summary>
    public static JsonNode? Parse(string? text)
    {
        const char byteOrderMark = '\uFEFF';

        text = text?.TrimStart(byteOrderMark, ' ', '\t', '\r', '\n');
        var isDocument = text != null && (text.StartsWith('{') || text.StartsWith('['));
        if (!isDocument)
            return null;

        try
        {
            var reader = new Utf8JsonReader(Encoding.UTF8.GetBytes(text!), ReaderOptions);
            reader.Read();
            return Read(ref reader);
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException)
        {
            throw new InvalidDataException($"Malformed JSON: {failure.Message}", failure);
        }
    }

    public static string Print(JsonNode node)
    {
        var buffer = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(buffer, WriterOptions))
            Write(writer, node);

        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    /// <summary>
    /// Reads the value at which the reader is. Numbers and booleans become texts, null an empty text.
    /// </summary>
    private static JsonNode Read(ref Utf8JsonReader reader) =>
        reader.TokenType switch
        {
            JsonTokenType.StartObject => ReadObject(ref reader),
            JsonTokenType.StartArray => ReadArray(ref reader),
            JsonTokenType.String => JsonNode.Scalar(reader.GetString()!),
            JsonTokenType.Null => JsonNode.Scalar(""),
            _ => JsonNode.Scalar(Encoding.UTF8.GetString(reader.ValueSpan)),
        };

    /// <summary>Reads an object. Leaves out members that are null.</summary>
    private static JsonNode ReadObject(ref Utf8JsonReader reader)
    {
        var node = JsonNode.Object();
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var name = reader.GetString()!;
            reader.Read();
            node[name] = reader.TokenType == JsonTokenType.Null ? null : Read(ref reader);
        }

        return node;
    }

    private static JsonNode ReadArray(ref Utf8JsonReader reader)
    {
        var node = JsonNode.Array();
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
            node.Add(Read(ref reader));

        return node;
    }

    /// <summary>Writes a value as JSON. All scalars become strings.</summary>
    private static void Write(Utf8JsonWriter writer, JsonNode node)
    {
        switch (node.Kind)
        {
            case JsonKind.Object:
                writer.WriteStartObject();
                foreach (var (name, member) in node.Members)
                {
                    writer.WritePropertyName(name);
                    Write(writer, member);
                }

                writer.WriteEndObject();
                break;
            case JsonKind.Array:
                writer.WriteStartArray();
                foreach (var element in node)
                    Write(writer, element);

                writer.WriteEndArray();
                break;
            default:
                writer.WriteStringValue(node.Text);
                break;
        }
    }
}
