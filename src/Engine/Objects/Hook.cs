using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// Hooks that <see cref="ObjectWorld"/> calls on components. The first three run in every frame, and their values are
/// the indexes of its lists.
/// </summary>
internal enum Hook
{
    FixedFrame,
    Frame,
    LateFrame,
    FirstFrame,
    Create,
    Shown,
    Hidden,
    Destroyed,
    AppPause,
    AppResume,
    Minimise,
    Restore,
    AppQuit,
}

/// <summary>
/// Finds out which frame hooks a component class overrides. Hooks that it does not override are never called, which
/// saves time in every frame.
/// </summary>
internal static class OverriddenHooks
{
    private const BindingFlags AnyInstanceMethod = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    [ProcessWide]
    private static readonly ConcurrentDictionary<Type, int> HooksOfType = new();

    /// <summary>
    /// Returns a bit mask: bit n is set if the class overrides the <see cref="Hook"/> with the value n.
    /// </summary>
    public static int Of(Type type) => HooksOfType.GetOrAdd(type, Find);

    /// <summary>Compares each frame hook of the class with the empty one of <see cref="Component"/>.</summary>
    private static int Find(Type type)
    {
        int mask = 0;
        for (var hook = Hook.FixedFrame; hook <= Hook.FirstFrame; hook++)
        {
            var method = type.GetMethod($"On{hook}", AnyInstanceMethod, Type.EmptyTypes)!;
            bool isOverridden = method.DeclaringType != typeof(Component);
            if (isOverridden)
                mask |= 1 << (int)hook;
        }

        return mask;
    }
}
