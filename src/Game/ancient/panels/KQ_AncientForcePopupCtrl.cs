namespace Orvane.Game;

/// <summary>
/// Popup where the player selects an ancient set for a hero that has none. After that, the next screen opens.
/// </summary>
public class KQ_AncientForcePopupCtrl : KQ_SimpleComp
{
    /// <summary>Buttons of the lineages. The index is the <see cref="KQ_InfluenceType"/> minus 1.</summary>
    public Button[] m_vCategories = [];

    /// <summary>Buttons of the elements. The index is a <see cref="KQ_ElementType"/>.</summary>
    public Button[] m_vElements = [];

    /// <summary>Captions of these buttons: the names of the lineage's sets.</summary>
    public LocalizedLabel[] m_vElementKEYsByCategory = [];

    [Needed]
    public Sprite m_vSign = null!;

    [Needed]
    public Label m_vInfoTitle = null!,
        m_vInfoBody = null!;

    private KQ_InfluenceType m_eCurrInfluenceType;
    private KQ_ElementType m_eCurrElementType;

    // Opens the next screen.
    private KQ_SceneLoader? m_vSceneLoader;

    /// <summary>
    /// The row of the shown set. The sets of all classes have the same name and stats, so this is that of the first
    /// class.
    /// </summary>
    public KQ_ItemGroupData a_vCurrDATA =>
        AncientSets.GetSetRow(iClassIndex: 0, m_eCurrInfluenceType, (int)m_eCurrElementType);

    /// <summary>
    /// Shows a random set at first. The last lineage and the last element are not among the random ones.
    /// </summary>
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

    /// <summary>Returns the id of the shown set for the class of the hero.</summary>
    public int GetGroupID() =>
        AncientSets.GetSetIDs(Account.GetCharacterDB()!, m_eCurrInfluenceType)[(int)m_eCurrElementType];

    /// <summary>Called by the OK button. Selects the shown set.</summary>
    public void DoAncientForceApply()
    {
        var onSelected = CreateEventDelegate(this, nameof(AncientForceApplyResponse));
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_SAVE_CHAR_ANCIENT(GetGroupID(), useTicket: false, onSelected)
        );
    }

    public void DoClose() => CurrentScreen?.CloseAncientForcePopup();

    public void PushBackButton() => DoClose();

    /// <summary>Called when the set is selected. Opens the next screen.</summary>
    private void AncientForceApplyResponse()
    {
        DoClose();
        CurrentScreen?.a_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
        m_vSceneLoader.OrNull()?.LoadScene();
    }

    /// <summary>Shows the selected lineage and element, and describes the set.</summary>
    private void ResetElement()
    {
        ResetInfluence(m_eCurrInfluenceType);
        SetICON(m_eCurrElementType);
        ResetInfoTitle(a_vCurrDATA.a_strNameSetKey);
        ResetInfoBody(a_vCurrDATA.a_strNameSetKey);
    }

    private void ResetInfluence(KQ_InfluenceType eCategory)
    {
        m_vSign.SpriteName = AncientSets.GetLineageSign(eCategory);
        for (var i = 0; i < m_vCategories.Length; i++)
            m_vCategories[i].Chosen = i + 1 == (int)eCategory;

        for (var i = 0; i < m_vElementKEYsByCategory.Length; i++)
            ResetLocalizeKEY(m_vElementKEYsByCategory[i], AncientSets.GetAncientNameKEY(eCategory, i));
    }

    private void SetICON(KQ_ElementType eElement)
    {
        m_vSign.Colour = AncientSets.ColourOf(eElement);
        for (var i = 0; i < m_vElements.Length; i++)
            m_vElements[i].Chosen = i == (int)eElement;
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
            KQ_FormulaData.GetChemiStatByAncientForce(iIndex: 0)
        );
}
