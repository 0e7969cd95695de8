namespace Orvane.Game;

/// <summary>Popup in which the player chooses between the party raid and the live raid.</summary>
public class KQ_RaidSelecterCtrl : KQ_SimpleComp
{
    /// <summary>Shows the level that the live raid requires.</summary>
    public Label? m_vLimit;

    /// <summary>Button that opens the waiting room of the live raid.</summary>
    public Button? m_vLiveRaid;

    public void OnBasicRaid()
    {
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;

        vTown.CloseRaidSelect();
        vTown.RaidPrepareBegin();
    }

    /// <summary>Returns whether the hero's level is high enough for the live raid. If not, a message says so.</summary>
    public bool CanUse()
    {
        int? iLevel = Account.GetCharacterDB()?.a_iLevel;
        float fRequiredLevel = KQ_FormulaData.GetRealTimeRaidUseLimitLevel();
        if (iLevel < fRequiredLevel)
            CurrentScreen?.ShowMessage(Localization.Format("text_key_realtime_limit_level", fRequiredLevel));

        return iLevel >= fRequiredLevel;
    }

    /// <summary>Opens the waiting room of the live raid.</summary>
    /// <param name="vInviteOnly">Whether only invited players can join.</param>
    public void OnEnterRealTimeRaidWaitRoom(Toggle vInviteOnly, KQ_SceneLoader? vLoader)
    {
        if (!CanUse() || !vLoader.Exists())
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = vInviteOnly.Value
            ? KQ_Constant.m_iREALTIMERAIDROOM_INVITE
            : KQ_Constant.m_iREALTIMERAIDROOM_AUTO;
        vLoader.LoadScene();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        float fRequiredLevel = KQ_FormulaData.GetRealTimeRaidUseLimitLevel();
        ResetFormatKEY(m_vLimit, "text_key_raid_live_terms", fRequiredLevel);

        // Below the required level, the button looks disabled and only says so.
        if (Account.GetCharacterDB()?.a_iLevel < fRequiredLevel)
            m_vLiveRaid.OrNull()?.Restyle("barred");
    }
}
