namespace Orvane.Game;

/// <summary>One step of a tutorial; the steps run in the order of their ids.</summary>
[ChartRow(KQ_ChartType.Tutorial)]
public partial class KQ_TutorialData : KQ_ChartData
{
    public int a_iNpcID { get; private set; }
    public int a_iMsgID { get; private set; }
    public int a_iROOT { get; private set; }

    [Column("btType", DefaultValue = 0)]
    public KQ_TutorialTYPE a_eTYPE { get; private set; } = KQ_TutorialTYPE.Count;
}

/// <summary>The steps at which a tutorial starts and pauses on one kind of screen.</summary>
[ChartRow(KQ_ChartType.TutorialUI)]
public partial class KQ_TutorialUIData : KQ_ChartData
{
    [Column("iIndex")]
    public int a_iINDEX { get; private set; }

    [Column("iPause")]
    public int a_iPAUSE { get; private set; }

    public static int GetID(KQ_UITYPE eUI, KQ_TutorialTYPE eTYPE) =>
        eUI < KQ_UITYPE.Count && eTYPE < KQ_TutorialTYPE.Count ? (int)eUI * 1000 + (int)eTYPE + 1 : 0;

    public static KQ_TutorialUIData? GetData(KQ_UITYPE eUI, KQ_TutorialTYPE eTYPE) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_TutorialUIData>(KQ_ChartType.TutorialUI, GetID(eUI, eTYPE));
}
