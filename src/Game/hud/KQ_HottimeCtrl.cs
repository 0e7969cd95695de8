namespace Orvane.Game;

/// <summary>Where a label of the running events stands.</summary>
public enum KQ_HotTimeType
{
    Stage,
    StagePrepare,
    BattlefieldPrepare,
    SubjugatePrepare,
    DayDungeon,
    Guild,
}

/// <summary>Names the running events of one kind of stage, and hides while there are none.</summary>
public class KQ_HottimeCtrl : KQ_SimpleComp
{
    /// <summary>The events, one a line.</summary>
    public Label? m_vHottimeLabel;

    /// <summary>Decides whose events its screen has it show.</summary>
    public KQ_HotTimeType a_eHotTimeType { get; set; }

    public void ResetEvent(KQ_StageType eType, bool bStageUI)
    {
        string strEvents = KQ_EventMGR.a_inst.GetEventContents(eType, bStageUI);
        Owner.SetActive(strEvents != "");
        m_vHottimeLabel.OrNone()?.Text = strEvents;
    }
}
