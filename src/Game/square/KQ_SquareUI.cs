namespace Orvane.Game;

/// <summary>The controller of the town. Its scene units are the townspeople, in the order of their kinds.</summary>
public partial class KQ_SquareUI : KQ_UIBaseMMO
{
    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SquareUI;

    /// <summary>Who in the town offers that kind of stage.</summary>
    public static KQ_ContentsMoveNPCType GetNPCType(KQ_StageType eType) => eType switch
    {
        KQ_StageType.mission => KQ_ContentsMoveNPCType.adventure,
        KQ_StageType.subjugate => KQ_ContentsMoveNPCType.valor,
        KQ_StageType.battlefield => KQ_ContentsMoveNPCType.battlefield,
        KQ_StageType.daily => KQ_ContentsMoveNPCType.dayli,
        KQ_StageType.kaya => KQ_ContentsMoveNPCType.kaya,
        KQ_StageType.raid or KQ_StageType.realtimeraid => KQ_ContentsMoveNPCType.raid,
        KQ_StageType.territory or KQ_StageType.plunder => KQ_ContentsMoveNPCType.guild,
        KQ_StageType.arena or KQ_StageType.duel or KQ_StageType.realtimeduel or KQ_StageType.melee or KQ_StageType.freefight =>
            KQ_ContentsMoveNPCType.arena,
        _ => KQ_ContentsMoveNPCType.count,
    };

    public void MoveToNPC(KQ_ContentsMoveNPCType eType)
    {
        if (eType != KQ_ContentsMoveNPCType.count && m_vSceneUNITs.At((int)eType).OrNone() is KQ_AnimatableUnit vNPC)
        {
            MoveMAIN(vNPC);
        }
    }
}
