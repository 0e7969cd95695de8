namespace Orvane.Game;

/// <summary>Chooses between the party raid and the real-time raid.</summary>
public class KQ_RaidSelecterCtrl : KQ_SimpleComp
{
    /// <summary>Names the level from which the real-time raid is open.</summary>
    public Label? m_vLimit;

    public void OnBasicRaid()
    {
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;
        vTown.CloseRaidSelect();
        vTown.RaidPrepareBegin();
    }

    /// <summary>If not, the player has been told why.</summary>
    public bool CanUse()
    {
        var (vHero, fLimit) = (Account.GetCharacterDB(), KQ_FormulaData.GetRealTimeRaidUseLimitLevel());
        if (vHero?.a_iLevel < fLimit)
            CurrentScreen?.ShowMessage(Localization.Format("text_key_realtime_limit_level", fLimit));

        return vHero?.a_iLevel >= fLimit;
    }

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
        ResetFormatKEY(m_vLimit, "text_key_raid_live_terms", KQ_FormulaData.GetRealTimeRaidUseLimitLevel());
    }
}
