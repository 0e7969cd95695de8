namespace Orvane.Game;

/// <summary>Screen or menu that shows a list of bonus events.</summary>
public enum KQ_HotTimeType
{
    Stage,
    StagePrepare,
    BattlefieldPrepare,
    SubjugatePrepare,
    DayDungeon,
    Guild,
}

/// <summary>Lists the bonus events that apply to one type of stage. Hidden while there are none.</summary>
public class KQ_HottimeCtrl : KQ_SimpleComp
{
    /// <summary>Text with one line for each kind of bonus.</summary>
    public Label? m_vHottimeLabel;

    /// <summary>Determines which type of stage the list is for.</summary>
    public KQ_HotTimeType a_eHotTimeType { get; set; }

    public void ResetEvent(KQ_StageType eType, bool bStageUI)
    {
        string strEvents = KQ_EventMGR.a_inst.GetEventContents(eType, bStageUI);
        Owner.SetActive(strEvents != "");
        m_vHottimeLabel.OrNull()?.Text = strEvents;
    }
}
