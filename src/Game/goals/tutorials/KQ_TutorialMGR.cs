namespace Orvane.Game;

/// <summary>Knows which tutorials are still to run.</summary>
public partial class KQ_TutorialMGR : KQ_SimpleMGR
{
    /// <summary>The overlay while a tutorial runs.</summary>
    [NotContent]
    public KQ_TutorialCtrl? m_vTutorialCTRL;

    private SceneObject? m_vDenyBackButtonMSG;

    public static KQ_TutorialMGR a_inst => KQ_SingletonOBJ<KQ_TutorialMGR>.a_inst;

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: what the configuration said, true until it has been read.</summary>
    public bool[] a_vCanINIT { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: whether the tutorial may be offered.</summary>
    public bool[] a_vCanEXEC { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: the steps in the order of their ids, or none.</summary>
    public KQ_TutorialData[]?[] m_vDATA { get; } = new KQ_TutorialData[]?[(int)KQ_TutorialTYPE.Count];

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: the stages that open and close it, or none.</summary>
    public KQ_TutorialGroupData[]?[] m_vGROUPs { get; } = new KQ_TutorialGroupData[]?[(int)KQ_TutorialTYPE.Count];

    public void ResetDATA(KQ_TutorialTYPE eTYPE, IEnumerable<KQ_TutorialData>? vRows) => Store(m_vDATA, eTYPE, vRows);

    public void ResetGROUPs(KQ_TutorialTYPE eTYPE, IEnumerable<KQ_TutorialGroupData>? vRows) =>
        Store(m_vGROUPs, eTYPE, vRows);

    public void ClearFLAGs()
    {
        Array.Fill(a_vCanINIT, true);
        Array.Clear(a_vCanEXEC);
    }

    /// <summary>Whether a lesson holds the player where he is. If so, he is told.</summary>
    /// <param name="bAlso">What counts as a lesson on the screen that asks, beside those with an overlay.</param>
    public bool BlocksBackButton(bool bAlso = false)
    {
        if (!m_vTutorialCTRL.Exists() && !bAlso)
            return false;

        DenyBackButton();
        return true;
    }

    /// <summary>Tells the player that a tutorial can't be left, unless that is being said already.</summary>
    public void DenyBackButton()
    {
        if (!m_vDenyBackButtonMSG.Exists())
        {
            m_vDenyBackButtonMSG = CurrentScreen?.ShowBriefMessage(
                Localization.Get(KQ_Constant.m_strCannotCancelTutorialMSG)
            );
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ClearFLAGs();
    }

    private static void Store<T>(T[]?[] vByType, KQ_TutorialTYPE eTYPE, IEnumerable<T>? vRows)
        where T : KQ_ChartData
    {
        if ((uint)eTYPE < vByType.Length)
        {
            vByType[(int)eTYPE] = vRows?.OrderBy(vRow => vRow.a_iID).ToArray() is { Length: > 0 } vSorted
                ? vSorted
                : null;
        }
    }
}
