using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Orvane.Engine;

/// <summary>The ways to ask whether a reference to an engine object still leads somewhere.</summary>
public static class EngineObjectExtensions
{
    /// <summary>Null for a destroyed object. For references whose absence is normal.</summary>
    public static T? OrNull<T>(this T? reference)
        where T : EngineObject => reference.Exists() ? reference : null;

    /// <summary>As a condition: <c>if (m_vLabel.Exists()) m_vLabel.Text = …</c></summary>
    public static bool Exists([NotNullWhen(true)] this EngineObject? reference) =>
        reference is { Lifecycle: not Lifecycle.Destroyed };

    /// <summary>
    /// Like <see cref="OrNull"/>, for references whose absence is a mistake: it is logged, and play goes on.
    /// </summary>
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
