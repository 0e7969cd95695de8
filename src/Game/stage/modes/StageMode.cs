using System.Collections.Frozen;
using System.Reflection;

namespace Orvane.Game;

/// <summary>Marks a class as the mode for a kind of stage.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
internal sealed class ModeOfAttribute(KQ_StageType eType) : Attribute
{
    /// <summary>Kind of the stages that this mode is for.</summary>
    public KQ_StageType Type => eType;
}

/// <summary>
/// Rules of one kind of stage in the game, as <c>RoomRules</c> are in the service. Each mode has a class in its own
/// folder, which overrides what differs from a fight of a single hero. All other code asks this class, and never which
/// kind of stage it is.
/// </summary>
internal abstract partial class StageMode
{
    /// <summary>Class of each mode.</summary>
    private static readonly FrozenDictionary<KQ_StageType, Type> Modes = (
        from type in typeof(StageMode).Assembly.GetTypes()
        let mark = type.GetCustomAttribute<ModeOfAttribute>()
        where mark != null
        select KeyValuePair.Create(mark.Type, type)
    ).ToFrozenDictionary();

    // One object of each mode, for questions about any stage of its kind. They belong to no stage and must not change.
    private static readonly FrozenDictionary<KQ_StageType, StageMode> SharedModes = Modes.Keys.ToFrozenDictionary(
        eType => eType,
        eType => Create(eType, vStage: null)
    );

    /// <summary>One object of each mode, in the order of <see cref="KQ_StageType"/>.</summary>
    public static IReadOnlyList<StageMode> All { get; } = [.. SharedModes.Values.OrderBy(vMode => vMode.Type)];

    public KQ_StageType Type { get; private set; }

    /// <summary>
    /// Screen of the stage, or null if this object only answers questions about any stage of its kind.
    /// </summary>
    public KQ_PlayUI? Stage { get; private set; }

    /// <summary>Returns the mode of a kind of stage, to ask what is the same in every stage of that kind.</summary>
    public static StageMode Get(KQ_StageType eType) =>
        SharedModes.GetValueOrDefault(eType) ?? SharedModes[KQ_StageType.count];

    public static StageMode Get(KQ_StageData? vRow) => Get(vRow?.a_eType ?? KQ_StageType.count);

    /// <summary>
    /// Creates the mode for a stage that is being played. The object lives as long as the stage's screen, and can keep
    /// state in its fields.
    /// </summary>
    public static StageMode Create(KQ_StageType eType, KQ_PlayUI? vStage)
    {
        var vMode = (StageMode)Activator.CreateInstance(Modes[eType])!;
        vMode.Type = eType;
        vMode.Stage = vStage;
        return vMode;
    }
}
