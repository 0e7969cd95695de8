namespace Orvane.Game;

/// <summary>Lets a character without an ancient force choose one, and then loads the scene.</summary>
public class KQ_AncientForcePopupCtrl : KQ_SimpleComp
{
    /// <summary>By category, and by element.</summary>
    public Button[] m_vCategories = [],
        m_vElements = [];

    public LocalizedLabel[] m_vElementKEYsByCategory = [];

    [Needed]
    public Sprite m_vSign = null!;

    [Needed]
    public Label m_vInfoTitle = null!,
        m_vInfoBody = null!;

    private KQ_InfluenceType m_eCurrInfluenceType;
    private KQ_ElementType m_eCurrElementType;
    private KQ_SceneLoader? m_vSceneLoader;

    public KQ_ItemGroupData a_vCurrDATA => AncientSets.At(0, m_eCurrInfluenceType, (int)m_eCurrElementType);

    /// <summary>The last category and the last element are never proposed.</summary>
    public void ResetCTRL(KQ_SceneLoader? vLoader)
    {
        m_vSceneLoader = vLoader;
        m_eCurrInfluenceType = (KQ_InfluenceType)KQ_Util.Random(1, (int)KQ_InfluenceType.FiveLegend);
        OnChangeElement(KQ_Util.Random(0, (int)KQ_ElementType.Dark));
    }

    public void OnChangeCategory(int iCategory)
    {
        m_eCurrInfluenceType = (KQ_InfluenceType)iCategory;
        ResetElement();
    }

    public void OnChangeElement(int iElement)
    {
        m_eCurrElementType = (KQ_ElementType)iElement;
        ResetElement();
    }

    public int GetGroupID() =>
        AncientSets.IDsOf(Account.GetCharacterDB()!, m_eCurrInfluenceType)[(int)m_eCurrElementType];

    public void DoAncientForceApply() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SAVE_CHAR_ANCIENT(
                GetGroupID(),
                false,
                CreateEventDelegate(this, nameof(AncientForceApplyResponse))
            )
        );

    public void DoClose() => CurrentScreen?.CloseAncientForcePopup();

    public void PushBackButton() => DoClose();

    private void AncientForceApplyResponse()
    {
        DoClose();
        CurrentScreen?.a_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
        m_vSceneLoader.OrNull()?.LoadScene();
    }

    private void ResetElement()
    {
        ResetInfluence(m_eCurrInfluenceType);
        SetICON(m_eCurrElementType);
        ResetInfoTitle(a_vCurrDATA.a_strNameSetKey);
        ResetInfoBody(a_vCurrDATA.a_strNameSetKey);
    }

    private void ResetInfluence(KQ_InfluenceType eCategory)
    {
        m_vSign.SpriteName = AncientSets.SignOf(eCategory);
        foreach (var (i, vButton) in m_vCategories.Index())
            vButton.Chosen = i + 1 == (int)eCategory;

        foreach (var (i, vName) in m_vElementKEYsByCategory.Index())
            ResetLocalizeKEY(vName, AncientSets.GetAncientNameKEY(eCategory, i));
    }

    private void SetICON(KQ_ElementType eElement)
    {
        m_vSign.Colour = AncientSets.ColourOf(eElement);
        foreach (var (i, vButton) in m_vElements.Index())
            vButton.Chosen = i == (int)eElement;
    }

    private void ResetInfoTitle(string strSetKEY) =>
        ResetFormatKEY(m_vInfoTitle, "text_key_ui_ancient_force_descendants", new LocalizedText(strSetKEY));

    private void ResetInfoBody(string strSetKEY) =>
        ResetFormatKEY(
            m_vInfoBody,
            "text_key_ui_ancient_force_effect_format",
            new LocalizedText(strSetKEY),
            new LocalizedText(KQ_FormulaData.GetStatTypename(a_vCurrDATA.a_eSetStat1)),
            new LocalizedText(KQ_FormulaData.GetStatTypename(a_vCurrDATA.a_eSetStat2)),
            KQ_FormulaData.GetChemiStatByAncientForce(0)
        );
}
