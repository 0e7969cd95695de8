namespace Orvane.Game;

public partial class KQ_ResultCtrl
{
    /// <summary>Caption of the mercenary points in a trial.</summary>
    public LocalizedLabel? m_vMercenaryPoint;

    /// <summary>Caption of the mercenary points in a live raid.</summary>
    public LocalizedLabel? m_vRealTimeRaidTitleSet;

    /// <summary>
    /// True while the result window counts down until a mercenary leaves the stage, because their host has left.
    /// </summary>
    public bool a_bCountsDownToExit => GetLabels(eLabelGroups.countdown_and_exit).OrNull()?.Owner.Active == true;

    /// <summary>
    /// Shows the mercenary points of the run. Does nothing if the player has neither been nor hired a mercenary.
    /// </summary>
    /// <param name="ePoints">The label that shows the points. Each mode has its own.</param>
    internal void RealTimeRaidPointSet(LocalizedLabel? vCaption, eLabelGroups ePoints)
    {
        var vStage = Stage.OrNull();
        if (vStage == null || vStage.a_eMercenaryKindType == KQ_MercenaryKindType.None)
            return;

        bool bHasMercenaries = vStage.a_eMercenaryKindType == KQ_MercenaryKindType.Command;
        string strCaptionKey = bHasMercenaries
            ? "text_key_ui_result_command_point"
            : "text_key_ui_result_selection_point";
        Show(vCaption);
        ResetLocalizeKEY(vCaption, strCaptionKey);

        var vPoints = GetLabels(ePoints).OrNull();
        ResetWealth(vPoints, vStage.a_iMercenaryPoint);
        if (vStage.a_iMercenaryPoint > 0)
            vPoints?.Owner.Get<TintTween>().OrNull()?.PlayForward();
    }
}
