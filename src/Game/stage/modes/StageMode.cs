using System.Collections.Frozen;
using System.Reflection;

namespace Orvane.Game;

/// <summary>Makes a class the mode of that kind of stage.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
internal sealed class ModeOfAttribute(KQ_StageType eType) : Attribute
{
    public KQ_StageType Type => eType;
}

/// <summary>
/// What one kind of stage decides in the game, as its <c>RoomRules</c> do in the service. The class lies in the mode's
/// own folder and answers where it differs from a fight of one hero without an end; who plays or shows a stage asks it
/// and never for the kind.
/// </summary>
internal abstract partial class StageMode
{
    private static readonly FrozenDictionary<KQ_StageType, Type> Modes = (
        from type in typeof(StageMode).Assembly.GetTypes()
        let mark = type.GetCustomAttribute<ModeOfAttribute>()
        where mark != null
        select KeyValuePair.Create(mark.Type, type)
    ).ToFrozenDictionary();

    private static readonly FrozenDictionary<KQ_StageType, StageMode> Answers = Modes.Keys.ToFrozenDictionary(
        eType => eType,
        eType => Create(eType, null)
    );

    /// <summary>One of each kind, in the order of the kinds.</summary>
    public static IReadOnlyList<StageMode> All { get; } = [.. Answers.Values.OrderBy(vMode => vMode.Type)];

    public KQ_StageType Type { get; private set; }

    /// <summary>The stage that is being played. Only its own mode has one, and lives as long as its screen.</summary>
    public KQ_PlayUI? Stage { get; private set; }

    /// <summary>For what holds in every stage of that kind, such as its key or its door. Keeps nothing.</summary>
    public static StageMode Get(KQ_StageType eType) => Answers.GetValueOrDefault(eType) ?? Answers[KQ_StageType.count];

    public static StageMode Get(KQ_StageData? vRow) => Get(vRow?.a_eType ?? KQ_StageType.count);

    public static StageMode Create(KQ_StageType eType, KQ_PlayUI? vStage)
    {
        var vMode = (StageMode)Activator.CreateInstance(Modes[eType])!;
        (vMode.Type, vMode.Stage) = (eType, vStage);
        return vMode;
    }
}
