namespace Orvane.Game;

/// <summary>The controller of a stage.</summary>
public partial class KQ_PlayUI : KQ_UIBaseMMO
{
    /// <summary>The player has paused, so that a result window is the pause window.</summary>
    protected bool m_bPaused;

    /// <summary>The panel over the stage, once it has been made.</summary>
    public KQ_GamePanelCtrl? a_vGamePanel { get; protected set; }

    /// <summary>The result window while there is one.</summary>
    public KQ_ResultCtrl? a_vResultUI { get; protected set; }

    /// <summary>The character's record of the running stage.</summary>
    public KQ_StageDB? a_vStageDB { get; protected set; }

    /// <summary>The materials that have dropped; only a field has this log.</summary>
    public KQ_ReinforceMaterialData? a_vReinforceMaterialData { get; private set; }

    public override KQ_StageType a_eStageType => a_vStageDB?.a_vStageData?.a_eType ?? KQ_StageType.count;

    public override bool a_bUseNET => a_vStageDB?.a_vStageData?.a_bUseNET ?? false;

    /// <summary>A field has no end of its own: players come and go as they like.</summary>
    public bool a_bIsField => a_eStageType is KQ_StageType.subjugate or KQ_StageType.battlefield;

    /// <summary>A run that can still be finished is only told, and the player goes on playing.</summary>
    public override void BeginAutoUpdate(KQ_AutoExitType eType)
    {
        if (a_vStageDB?.a_vStageData == null || m_vAutoUpdateMsgCTRL.Exists())
            return;

        m_vAutoUpdateMsgCTRL = AddPopup<KQ_AutoUpdateMsgCtrl>(KQ_Constant.m_strAutoUpdateMsg);
        if (m_vAutoUpdateMsgCTRL.Exists())
        {
            a_eAutoUpdate = a_bIsField || (a_vResultUI.Exists() && !m_bPaused)
                ? KQ_AutoUpdateMsgType.After_5Sec_ForcedProgress
                : KQ_AutoUpdateMsgType.After_Completion_Progress;
            m_vAutoUpdateMsgCTRL.ResetAutoUpdateMsg(eType);
        }
    }
}
