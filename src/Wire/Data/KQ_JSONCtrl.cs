using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;

namespace Orvane.Wire;

/// <summary>
/// Reads and writes the members of JSON objects, which are used in replies and data files. Also reads and writes whole
/// data files. Most members contain base64 text. Only the methods named …String use plain text.
/// </summary>
public static class KQ_JSONCtrl
{
    private static readonly CultureInfo Culture = CultureInfo.InvariantCulture;

    /// <summary>Returns the text of a member, or null if it is missing or not valid base64.</summary>
    public static string? GetData(JsonNode? vData, string strKey)
    {
        var member = vData?[strKey];
        return member == null ? null : FieldText.Decode(member.Text);
    }

    /// <summary>The same as <see cref="GetData"/>.</summary>
    public static string? Get(JsonNode? vData, string strKey) => GetData(vData, strKey);

    public static string Get(JsonNode? vData, string strKey, string strDefault) => GetData(vData, strKey) ?? strDefault;

    /// <summary>Returns the text of a member that is not encoded, or null if it is missing.</summary>
    public static string? GetString(JsonNode? vData, string strKey) => vData?[strKey]?.Text;

    /// <summary>Returns a member as a number. Returns the default if it is missing or no valid number.</summary>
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

    /// <summary>
    /// Returns a member as a date. If it is missing or no valid date, returns the earliest possible date, or the latest
    /// if <paramref name="bDefaultMax"/> is true.
    /// </summary>
    public static DateTime GetDateTime(JsonNode? vData, string strKey, bool bDefaultMax = false)
    {
        if (DateTime.TryParse(GetData(vData, strKey), Culture, out var date))
            return date;

        return bDefaultMax ? DateTime.MaxValue : DateTime.MinValue;
    }

    /// <summary>Stores a text as base64. Null removes the member.</summary>
    public static void SetData(JsonNode? vData, string? strKey, string? strValue) =>
        SetString(vData, strKey, strValue == null ? null : FieldText.Encode(strValue));

    /// <summary>The same as <see cref="SetData"/>.</summary>
    public static void Set(JsonNode? vData, string? strKey, string? strValue) => SetData(vData, strKey, strValue);

    /// <summary>Stores a number or date as base64.</summary>
    public static void Set<T>(JsonNode? vData, string? strKey, T value)
        where T : struct, IFormattable => SetData(vData, strKey, FieldText.Format(value));

    /// <summary>
    /// Stores a text that is not encoded. The rows of a "DATA" parameter contain such texts. Null removes the member.
    /// </summary>
    public static void SetString(JsonNode? vData, string? strKey, string? strValue)
    {
        if (vData != null && strKey != null)
            vData[strKey] = strValue == null ? null : JsonNode.Scalar(strValue);
    }

    /// <summary>Stores a number or date as text that is not encoded.</summary>
    public static void SetString<T>(JsonNode? vData, string? strKey, T value)
        where T : struct, IFormattable => SetString(vData, strKey, FieldText.Format(value));

    /// <summary>Reads a data file. Its pass phrase depends on its name.</summary>
    /// <exception cref="IOException">The file is missing or cannot be read.</exception>
    /// <exception cref="InvalidDataException">The file is damaged or was renamed.</exception>
    public static JsonNode LoadFromFile(string strPath) => LoadFromDataFile(strPath);

    /// <summary>Reads a data file that may be missing or damaged. If that fails, <paramref name="strError"/> says
    /// why.</summary>
    public static bool TryLoadFromFile(
        string strPath,
        [NotNullWhen(true)] out JsonNode? vData,
        [NotNullWhen(false)] out string? strError
    )
    {
        try
        {
            vData = LoadFromFile(strPath);
            strError = null;
            return true;
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            vData = null;
            strError = failure.Message;
            return false;
        }
    }

    /// <summary>Reads a data file that was downloaded. Its pass phrase depends on the name in its address.</summary>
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

    /// <summary>Reads a JSON file that is not encrypted. Returns null if it has no object or array.</summary>
    public static JsonNode? LoadFromTextFile(string strPath) => JsonNode.Parse(File.ReadAllText(strPath));

    public static JsonNode? LoadFromTextWWW(IDownload vWWW) => vWWW.GetJSON();

    public static void SaveToTextFile(string strPath, JsonNode vData) =>
        AtomicFile.Write(strPath, Encoding.UTF8.GetBytes(vData.ToString()));

    /// <summary>Returns a member as a number, or <paramref name="fallback"/> if it is missing or no valid
    /// number.</summary>
    // PERF: tables have hundreds of thousands of numbers. So the decoded bytes are parsed directly, without creating a
    // string.
    private static T GetNumber<T>(JsonNode? data, string key, NumberStyles style, T fallback)
        where T : System.Numerics.INumberBase<T>
    {
        const int maxLengthOnStack = 64;

        var encoded = data?[key]?.Text;
        if (encoded == null)
            return fallback;

        Span<byte> bytes =
            encoded.Length <= maxLengthOnStack ? stackalloc byte[maxLengthOnStack] : new byte[encoded.Length];
        if (!Convert.TryFromBase64String(encoded, bytes, out var length))
            return fallback;

        return T.TryParse(bytes[..length], style, Culture, out var number) ? number : fallback;
    }
}
