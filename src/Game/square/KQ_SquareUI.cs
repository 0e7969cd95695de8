namespace Orvane.Game;

/// <summary>The controller of the town. Its scene units are the townspeople, in the order of their kinds.</summary>
public partial class KQ_SquareUI : KQ_UIBaseMMO
{
    /// <summary>The town's named objects, by <see cref="KQ_SquareUIGroupType"/>.</summary>
    public SceneObject?[]? m_vSquareUIGroup;

    /// <summary>Shown while the ancient soul can be called.</summary>
    public SceneObject? m_vAncientBuffEffect;

    public enum KQ_SquareUIGroupType
    {
        battlefield_accept_invite, hot_time, sculpture_pos, compass_icon, compass_outline, item_chest, morning, night,
        mysterybox_price_label, mysterybox_outline, RTDuel_msgbox, RTDuel_label, Free_label, Battle_outline, Battle_new_icon, Battle_label,
        contents_group_set, contents_group_arrow, ui_group, battle_hottime_icon, challenge_show, battle_in_icon, battle_out_icon,
        subjugate_shortcut_in, subjugate_shortcut_out, btn_subjugate_reward, btn_battlefield_reward, btn_event, btn_cafe,
        arena_shortcut_in, arena_shortcut_out, count,
    }

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SquareUI;

    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE;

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

    public SceneObject? GetSquareUIObject(KQ_SquareUIGroupType eType) => m_vSquareUIGroup.At((int)eType);

    public void MoveToNPC(KQ_ContentsMoveNPCType eType)
    {
        if (eType != KQ_ContentsMoveNPCType.count && m_vSceneUNITs.At((int)eType).OrNone() is KQ_AnimatableUnit vNPC)
            MoveMAIN(vNPC);
    }
}
