namespace Orvane.Engine;

/// <summary>
/// The one hash behind animator parameters, state tags and bone names. Content stores it, so it must never change.
/// </summary>
public static class NameHash
{
    /// <summary>0 for no name.</summary>
    public static int Of(ReadOnlySpan<char> name)
    {
        if (name.IsEmpty)
            return 0;
        var hash = 2166136261;
        foreach (var letter in name)
            hash = (hash ^ letter) * 16777619;
        return (int)hash;
    }
}
