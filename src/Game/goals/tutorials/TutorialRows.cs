namespace Orvane.Game;

/// <summary>A step of a tutorial. The steps run in the order of their IDs.</summary>
[ChartRow(KQ_ChartType.Tutorial)]
public partial class KQ_TutorialData : KQ_ChartData
{
    /// <summary>Person in town to whom this step leads, or 0.</summary>
    public int a_iNpcID { get; private set; }

    /// <summary>Text that this step shows.</summary>
    public int a_iMsgID { get; private set; }

    /// <summary>Index of the spot at which this step points. See <see cref="KQ_TutorialCtrl.m_vTutorial"/>.</summary>
    public int a_iROOT { get; private set; }

    [Column("btType", DefaultValue = 0)]
    public KQ_TutorialTYPE a_eTYPE { get; private set; } = KQ_TutorialTYPE.Count;
}

/// <summary>Says which steps of a tutorial are shown on a kind of screen.</summary>
[ChartRow(KQ_ChartType.TutorialUI)]
public partial class KQ_TutorialUIData : KQ_ChartData
{
    /// <summary>Index of the first step.</summary>
    [Column("iIndex")]
    public int a_iINDEX { get; private set; }

    /// <summary>Index of the last step.</summary>
    [Column("iPause")]
    public int a_iPAUSE { get; private set; }

    /// <summary>Returns the ID of the row for a screen and a tutorial, or 0 if one of them does not exist.</summary>
    public static int GetID(KQ_UITYPE eUI, KQ_TutorialTYPE eTYPE)
    {
        if (eUI >= KQ_UITYPE.Count || eTYPE >= KQ_TutorialTYPE.Count)
            return 0;

        return (int)eUI * 1000 + (int)eTYPE + 1;
    }

    /// <summary>Returns the steps of a tutorial on a screen, or null if it has none there.</summary>
    public static KQ_TutorialUIData? GetData(KQ_UITYPE eUI, KQ_TutorialTYPE eTYPE) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_TutorialUIData>(KQ_ChartType.TutorialUI, GetID(eUI, eTYPE));
}
