namespace Orvane.Game;

/// <summary>A popup that shows a costume and its step from one level or grade to another.</summary>
public abstract class CostumeUpgradeCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public KQ_CostumeCtrl m_vHeader = null!;

    [Needed]
    public Label m_vBefore = null!,
        m_vAfter = null!;

    [Needed]
    public CostumeLines m_vStats = null!;

    /// <summary>The stones held, by <see cref="KQ_MineralType"/>.</summary>
    public Label?[]? m_vValueSet;

    protected KQ_CostumeItem m_vITEM = null!;

    /// <summary>The same costume as the change would make it.</summary>
    protected KQ_CostumeItem m_vTargetITEM = null!;

    protected Callback? m_vCloseDelegate;

    private (KQ_ItemGradeType, int) m_vShown;

    /// <summary>The costume has been changed since, by a request that nobody heard the answer to.</summary>
    public bool IsOutdated => (m_vITEM.a_eGrade, m_vITEM.a_iUpgrade) != m_vShown;

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetResources();

    public virtual Label? GetMineralValueSet(KQ_MineralType eType) => m_vValueSet.At((int)eType).OrNull();

    public void ResetResources()
    {
        for (var eType = KQ_MineralType.firehalcon; eType < KQ_MineralType.count; eType++)
            ResetWealth(GetMineralValueSet(eType), CostumeScreen.a_vAccountCtrl.GetMineral(eType));
    }

    protected static void EnableINPUT(bool bEnable) => CurrentScreen?.EnableINPUT(bEnable);

    protected void CalcTargetITEM(KQ_ItemGradeType eGrade, int iLevel) =>
        m_vTargetITEM = m_vITEM.CopyAt(eGrade, iLevel);

    protected void ResetCostumeStatView(KQ_CostumeItem vBefore, KQ_CostumeItem vAfter)
    {
        m_vShown = (m_vITEM.a_eGrade, m_vITEM.a_iUpgrade);
        m_vHeader.ResetITEM(null, m_vITEM, null);
        m_vStats.Compare(vBefore, vAfter);
        ResetResources();
        Describe(m_vBefore, vBefore);
        Describe(m_vAfter, vAfter);

        void Describe(Label vLabel, KQ_CostumeItem vState)
        {
            if (vBefore.a_eGrade == vAfter.a_eGrade)
            {
                ResetFormatKEY(vLabel, "text_key_ui_format_level", vState.a_iUpgrade);
            }
            else
            {
                ResetFormatKEY(vLabel, KQ_ResMGR.GetGradeName(vState.a_eGrade));
                vLabel.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vState.a_eGrade));
            }
        }
    }
}
