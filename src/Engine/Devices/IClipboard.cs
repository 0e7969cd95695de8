namespace Orvane.Engine;

public interface IClipboard
{
    string Text { get; set; }
}

/// <summary>A clipboard that other programs don't see, for a client without a window.</summary>
public sealed class PrivateClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
