namespace Orvane.Game;

public partial class KQ_ResultCtrl
{
    /// <summary>The caption of the points, in a trial and in a real-time raid.</summary>
    public LocalizedLabel? m_vMercenaryPoint,
        m_vRealTimeRaidTitleSet;

    /// <summary>A mercenary is already being counted home.</summary>
    public bool a_bCountsDownToExit => GetLabels(eLabelGroups.countdown_and_exit).OrNull()?.Owner.Active == true;

    /// <summary>If the stage is played with a mercenary, or as one.</summary>
    internal void RealTimeRaidPointSet(LocalizedLabel? vCaption, eLabelGroups eValue)
    {
        if (Stage.OrNull() is not { a_eMercenaryKindType: not KQ_MercenaryKindType.None } vStage)
            return;

        var bHost = vStage.a_eMercenaryKindType == KQ_MercenaryKindType.Command;
        Show(vCaption);
        ResetLocalizeKEY(vCaption, bHost ? "text_key_ui_result_command_point" : "text_key_ui_result_selection_point");
        ResetWealth(GetLabels(eValue), vStage.a_iMercenaryPoint);
        if (vStage.a_iMercenaryPoint > 0)
            GetLabels(eValue).OrNull()?.Owner.Get<TintTween>().OrNull()?.PlayForward();
    }
}
