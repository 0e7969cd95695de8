namespace Orvane.Game;

/// <summary>Knows which tutorials the player still needs, and starts them.</summary>
public partial class KQ_TutorialMGR : KQ_SimpleMGR
{
    /// <summary>The running tutorial.</summary>
    [NotContent]
    public KQ_TutorialCtrl? m_vTutorialCTRL;

    // Message that the player cannot leave the tutorial.
    private SceneObject? m_vDenyBackButtonMSG;

    public static KQ_TutorialMGR a_inst => KQ_SingletonOBJ<KQ_TutorialMGR>.a_inst;

    /// <summary>
    /// What the settings file says about each tutorial. All values are true until it has been read. The index is a
    /// <see cref="KQ_TutorialTYPE"/>.
    /// </summary>
    public bool[] a_vCanINIT { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    /// <summary>
    /// True for tutorials that may be offered to the player. The index is a <see cref="KQ_TutorialTYPE"/>.
    /// </summary>
    public bool[] a_vCanEXEC { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    /// <summary>
    /// Steps of each tutorial in the order of their IDs, or null. The index is a <see cref="KQ_TutorialTYPE"/>.
    /// </summary>
    public KQ_TutorialData[]?[] m_vDATA { get; } = new KQ_TutorialData[]?[(int)KQ_TutorialTYPE.Count];

    /// <summary>
    /// Stages after which each tutorial begins and ends, or null. The index is a <see cref="KQ_TutorialTYPE"/>.
    /// </summary>
    public KQ_TutorialGroupData[]?[] m_vGROUPs { get; } = new KQ_TutorialGroupData[]?[(int)KQ_TutorialTYPE.Count];

    public void ResetDATA(KQ_TutorialTYPE eTYPE, IEnumerable<KQ_TutorialData>? vRows) =>
        StoreRows(m_vDATA, eTYPE, vRows);

    public void ResetGROUPs(KQ_TutorialTYPE eTYPE, IEnumerable<KQ_TutorialGroupData>? vRows) =>
        StoreRows(m_vGROUPs, eTYPE, vRows);

    public void ClearFLAGs()
    {
        Array.Fill(a_vCanINIT, true);
        Array.Clear(a_vCanEXEC);
    }

    /// <summary>
    /// Returns true if the player cannot leave the screen because of a tutorial. A message then tells them so.
    /// </summary>
    /// <param name="bAlso">True if the screen itself is in a tutorial that this manager does not know.</param>
    public bool BlocksBackButton(bool bAlso = false)
    {
        if (!m_vTutorialCTRL.Exists() && !bAlso)
            return false;

        DenyBackButton();
        return true;
    }

    /// <summary>
    /// Tells the player that they cannot leave the tutorial. If that message is already open, does nothing.
    /// </summary>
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

    /// <summary>Stores the rows of a tutorial, sorted by their IDs. Without any rows, stores null.</summary>
    private static void StoreRows<T>(T[]?[] vByType, KQ_TutorialTYPE eTYPE, IEnumerable<T>? vRows)
        where T : KQ_ChartData
    {
        var bIsTutorial = (uint)eTYPE < vByType.Length;
        if (!bIsTutorial)
            return;

        var vSorted = vRows?.OrderBy(vRow => vRow.a_iID).ToArray();
        vByType[(int)eTYPE] = vSorted is { Length: > 0 } ? vSorted : null;
    }
}
