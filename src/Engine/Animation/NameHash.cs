namespace Orvane.Engine;

/// <summary>
/// Turns the names of animator parameters, state tags and bones into numbers, which are faster to compare. Built
/// content contains these numbers, so the function must never change.
/// </summary>
public static class NameHash
{
    /// <summary>Returns the 32-bit FNV-1a hash of the name, or 0 if the name is empty.</summary>
    public static int Of(ReadOnlySpan<char> name)
    {
        const uint offsetBasis = 2166136261;
        const uint prime = 16777619;

        if (name.IsEmpty)
            return 0;
        uint hash = offsetBasis;
        foreach (char letter in name)
            hash = (hash ^ letter) * prime;
        return (int)hash;
    }
}
