namespace Orvane.Wire;

/// <summary>What the data-file readers need of a finished request.</summary>
public interface IDownload
{
    string? a_strURL { get; }

    byte[]? a_vBytes { get; }

    JsonNode? GetJSON();
}
