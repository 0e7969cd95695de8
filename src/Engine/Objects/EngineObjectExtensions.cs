using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Orvane.Engine;

/// <summary>Ways to check whether the engine object behind a reference still exists.</summary>
public static class EngineObjectExtensions
{
    /// <summary>Returns the object, or null if it has been destroyed. Use this if the object may be missing.</summary>
    public static T? OrNull<T>(this T? reference)
        where T : EngineObject => reference.Exists() ? reference : null;

    /// <summary>
    /// Returns false for null and for a destroyed object, as in <c>if (m_vLabel.Exists()) m_vLabel.Text = …</c>
    /// </summary>
    public static bool Exists([NotNullWhen(true)] this EngineObject? reference) =>
        reference is { Lifecycle: not Lifecycle.Destroyed };

    /// <summary>
    /// Returns the object, or logs an error and returns null if it is missing or destroyed. Use this if the object
    /// should always exist.
    /// </summary>
    /// <param name="asker">The object that needs the reference, for the log.</param>
    public static T? OrLogged<T>(
        this T? reference,
        object asker,
        [CallerArgumentExpression(nameof(reference))] string name = ""
    )
        where T : EngineObject
    {
        if (reference.Exists())
            return reference;
        Log.Error($"{asker} needs the {typeof(T).Name} {name}, which is missing");
        return null;
    }
}
