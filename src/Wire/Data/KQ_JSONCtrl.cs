using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;

namespace Orvane.Wire;

/// <summary>Reads and writes the base64 scalars of replies and data files, and the files themselves.</summary>
public static class KQ_JSONCtrl
{
    private static readonly CultureInfo Culture = CultureInfo.InvariantCulture;

    public static string? GetData(JsonNode? vData, string strKey) =>
        vData?[strKey] is { } member ? FieldText.Decode(member.Text) : null;

    public static string? Get(JsonNode? vData, string strKey) => GetData(vData, strKey);

    public static string Get(JsonNode? vData, string strKey, string strDefault) => GetData(vData, strKey) ?? strDefault;

    /// <summary>The member's text as stored, not decoded.</summary>
    public static string? GetString(JsonNode? vData, string strKey) => vData?[strKey]?.Text;

    public static int GetINT(JsonNode? vData, string strKey, int iDefault = 0) =>
        GetNumber(vData, strKey, NumberStyles.Integer, iDefault);

    public static long GetLONG(JsonNode? vData, string strKey, long lDefault = 0) =>
        GetNumber(vData, strKey, NumberStyles.Integer, lDefault);

    public static byte GetBYTE(JsonNode? vData, string strKey, byte btDefault = 0) =>
        GetNumber(vData, strKey, NumberStyles.Integer, btDefault);

    public static float GetFLOAT(JsonNode? vData, string strKey, float fDefault = 0)
    {
        var number = GetNumber(vData, strKey, NumberStyles.Float | NumberStyles.AllowThousands, fDefault);
        return float.IsFinite(number) ? number : fDefault;
    }

    public static DateTime GetDateTime(JsonNode? vData, string strKey, bool bDefaultMax = false) =>
        DateTime.TryParse(GetData(vData, strKey), Culture, out var date) ? date
        : bDefaultMax ? DateTime.MaxValue
        : DateTime.MinValue;

    public static void SetData(JsonNode? vData, string? strKey, string? strValue) =>
        SetString(vData, strKey, strValue == null ? null : FieldText.Encode(strValue));

    public static void Set(JsonNode? vData, string? strKey, string? strValue) => SetData(vData, strKey, strValue);

    /// <summary>Encodes a number or date from its text form.</summary>
    public static void Set<T>(JsonNode? vData, string? strKey, T value)
        where T : struct, IFormattable => SetData(vData, strKey, FieldText.Format(value));

    /// <summary>Stores plain text, as the rows of a "DATA" parameter carry it.</summary>
    public static void SetString(JsonNode? vData, string? strKey, string? strValue)
    {
        if (vData != null && strKey != null)
            vData[strKey] = strValue == null ? null : JsonNode.Scalar(strValue);
    }

    /// <summary>Stores the plain text form of a number or date.</summary>
    public static void SetString<T>(JsonNode? vData, string? strKey, T value)
        where T : struct, IFormattable => SetString(vData, strKey, FieldText.Format(value));

    /// <exception cref="IOException">The file is missing or cannot be read.</exception>
    /// <exception cref="InvalidDataException">The file is damaged or was written under another name.</exception>
    public static JsonNode LoadFromFile(string strPath) => LoadFromDataFile(strPath);

    /// <summary>Reads a file that may be missing or damaged, and says why when it cannot.</summary>
    public static bool TryLoadFromFile(
        string strPath,
        [NotNullWhen(true)] out JsonNode? vData,
        [NotNullWhen(false)] out string? strError
    )
    {
        try
        {
            (vData, strError) = (LoadFromFile(strPath), null);
            return true;
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            (vData, strError) = (null, failure.Message);
            return false;
        }
    }

    public static JsonNode LoadFromWWW(IDownload vWWW) => LoadFromDataWWW(vWWW);

    public static void SaveToFile(string strPath, JsonNode vData) => SaveToDataFile(strPath, vData);

    public static JsonNode LoadFromDataFile(string strPath) =>
        LoadFromDataFile(strPath, DataFile.PassPhraseOf(strPath));

    public static JsonNode LoadFromDataFile(string strPath, string strPassword) =>
        DataFile.Decode(File.ReadAllBytes(strPath), strPassword);

    public static JsonNode LoadFromDataWWW(IDownload vWWW) =>
        LoadFromDataWWW(vWWW, DataFile.PassPhraseOf(vWWW.a_strURL ?? ""));

    public static JsonNode LoadFromDataWWW(IDownload vWWW, string strPassword) =>
        DataFile.Decode(vWWW.a_vBytes ?? throw new InvalidDataException("The download has no body."), strPassword);

    public static void SaveToDataFile(string strPath, JsonNode vData) =>
        SaveToDataFile(strPath, DataFile.PassPhraseOf(strPath), vData);

    public static void SaveToDataFile(string strPath, string strPassword, JsonNode vData) =>
        AtomicFile.Write(strPath, DataFile.Encode(vData, strPassword));

    public static JsonNode? LoadFromTextFile(string strPath) => JsonNode.Parse(File.ReadAllText(strPath));

    public static JsonNode? LoadFromTextWWW(IDownload vWWW) => vWWW.GetJSON();

    public static void SaveToTextFile(string strPath, JsonNode vData) =>
        AtomicFile.Write(strPath, Encoding.UTF8.GetBytes(vData.ToString()));

    // PERF: tables hold hundreds of thousands of numbers, so they are parsed from the decoded bytes without a string
    // between.
    private static T GetNumber<T>(JsonNode? data, string key, NumberStyles style, T fallback)
        where T : System.Numerics.INumberBase<T>
    {
        if (data?[key] is not { Text: var encoded })
            return fallback;

        Span<byte> bytes = encoded.Length <= 64 ? stackalloc byte[64] : new byte[encoded.Length];
        return
            Convert.TryFromBase64String(encoded, bytes, out var length)
            && T.TryParse(bytes[..length], style, Culture, out var number)
            ? number
            : fallback;
    }
}
