namespace Orvane.Game;

/// <summary>Base of the popups that compare a costume before and after an improvement.</summary>
public abstract class CostumeUpgradeCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>The costume as it is now.</summary>
    [Needed]
    public KQ_CostumeCtrl m_vHeader = null!;

    /// <summary>Level or grade before the improvement.</summary>
    [Needed]
    public Label m_vBefore = null!;

    /// <summary>Level or grade after the improvement.</summary>
    [Needed]
    public Label m_vAfter = null!;

    [Needed]
    public CostumeLines m_vStats = null!;

    /// <summary>Number of stones that the player has, by <see cref="KQ_MineralType"/>.</summary>
    public Label?[]? m_vValueSet;

    /// <summary>The costume.</summary>
    protected KQ_CostumeItem m_vITEM = null!;

    /// <summary>A copy of the costume as it would be after the improvement.</summary>
    protected KQ_CostumeItem m_vTargetITEM = null!;

    protected Callback? m_vCloseDelegate;

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetResources();

    public virtual Label? GetMineralValueSet(KQ_MineralType eType) => m_vValueSet.At((int)eType).OrNull();

    /// <summary>Shows how many stones the player has.</summary>
    public void ResetResources()
    {
        for (var eType = KQ_MineralType.firehalcon; eType < KQ_MineralType.count; eType++)
            ResetWealth(GetMineralValueSet(eType), CostumeScreen.a_vAccountCtrl.GetMineral(eType));
    }

    protected static void EnableINPUT(bool bEnable) => CurrentScreen?.EnableINPUT(bEnable);

    protected void CalcTargetITEM(KQ_ItemGradeType eGrade, int iLevel) =>
        m_vTargetITEM = m_vITEM.CopyAt(eGrade, iLevel);

    /// <summary>Compares the costume before and after the improvement.</summary>
    protected void ResetCostumeStatView(KQ_CostumeItem vBefore, KQ_CostumeItem vAfter)
    {
        // The header shows the costume as it is now. This is vBefore in a preview, and vAfter in a result.
        m_vHeader.ResetITEM(vCharCTRL: null, m_vITEM, vShopBase: null);
        m_vStats.Compare(vBefore, vAfter);
        ResetResources();

        if (vBefore.a_eGrade == vAfter.a_eGrade)
        {
            ResetFormatKEY(m_vBefore, "text_key_ui_format_level", vBefore.a_iUpgrade);
            ResetFormatKEY(m_vAfter, "text_key_ui_format_level", vAfter.a_iUpgrade);
        }
        else
        {
            ShowGrade(m_vBefore, vBefore.a_eGrade);
            ShowGrade(m_vAfter, vAfter.a_eGrade);
        }
    }

    private void ShowGrade(Label vLabel, KQ_ItemGradeType eGrade)
    {
        ResetFormatKEY(vLabel, KQ_ResMGR.GetGradeName(eGrade));
        vLabel.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(eGrade));
    }
}
