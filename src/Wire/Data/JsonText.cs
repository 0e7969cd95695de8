using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Orvane.Wire;

/// <summary>The text form of a document.</summary>
internal static class JsonText
{
    private static readonly JsonReaderOptions Reading = new() { AllowTrailingCommas = true };

    // The strict encoder would escape the "+" of base64 and all Korean text; nothing printed here is embedded in a
    // page.
    private static readonly JsonWriterOptions Writing = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static JsonNode? Parse(string? text)
    {
        text = text?.TrimStart('\uFEFF', ' ', '\t', '\r', '\n');
        if (text is not ['{' or '[', ..])
            return null;

        try
        {
            var reader = new Utf8JsonReader(Encoding.UTF8.GetBytes(text), Reading);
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
        using (var writer = new Utf8JsonWriter(buffer, Writing))
            Write(writer, node);

        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    private static JsonNode Read(ref Utf8JsonReader reader) =>
        reader.TokenType switch
        {
            JsonTokenType.StartObject => ReadObject(ref reader),
            JsonTokenType.StartArray => ReadArray(ref reader),
            JsonTokenType.String => JsonNode.Scalar(reader.GetString()!),
            JsonTokenType.Null => JsonNode.Scalar(""),
            _ => JsonNode.Scalar(Encoding.UTF8.GetString(reader.ValueSpan)),
        };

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
