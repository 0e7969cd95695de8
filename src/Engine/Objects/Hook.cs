using System.Collections.Concurrent;
using System.Reflection;

namespace Orvane.Engine;

/// <summary>
/// The hooks that the object world calls. The first three are those of every frame and index its lists.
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

/// <summary>Which of the per-frame hooks a class overrides, so that the others cost nothing.</summary>
internal static class OverriddenHooks
{
    [ProcessWide]
    private static readonly ConcurrentDictionary<Type, int> Known = new();

    public static int Of(Type type) => Known.GetOrAdd(type, static type =>
        {
            int mask = 0;
            for (var hook = Hook.FixedFrame; hook <= Hook.FirstFrame; hook++)
            {
                const BindingFlags any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
                if (type.GetMethod($"On{hook}", any, Type.EmptyTypes)!.DeclaringType != typeof(Component))
                    mask |= 1 << (int)hook;
            }

            return mask;
        });
}
