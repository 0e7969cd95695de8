namespace Orvane.Game;

/// <summary>Row for one kind of tribute, with a slider for the number that the player wants to offer.</summary>
public class KQ_AncientMaterialStorageItemCtrl : KQ_SimpleComp
{
    /// <summary>
    /// [0] the slider with its buttons, [1] the text that is shown instead if the player cannot offer any.
    /// </summary>
    public SceneObject[] m_vVIEWs = [];

    private const int SliderView = 0;
    private const int ReasonView = 1;

    [Needed]
    public Sprite m_vMaterialICON = null!;

    [Needed]
    public Label m_vMaterialNAME = null!,
        m_vHoldingVALUE = null!,
        m_vInfoVALUE = null!,
        m_vWarnnig = null!;

    [Needed]
    public Slider m_vSlider = null!;
    public Colour m_vEmptyCOLOR,
        m_vFullCOLOR;

    private KQ_ResourceType m_eResType = KQ_ResourceType.count;

    // Numbers of tributes.
    private long m_lChangeValue;
    private long m_lAlreadyStorageValue;
    private long m_lHoldingValue;
    private long m_lNeedValue;
    private long m_lSilderMaxValue;
    private TributePanel? m_vAncientMaterialStorageCtrl;

    // False while code moves the slider.
    private bool m_bOnSlider = true;

    public KQ_ResourceType a_eResType => m_eResType;

    /// <summary>The number of tributes that the player wants to offer.</summary>
    public long a_lAmount => m_lChangeValue;

    /// <param name="lNeed">Number of tributes that the set needs in total.</param>
    /// <param name="lOwned">Number of tributes that the player has.</param>
    /// <param name="lOffered">Number of tributes that the player has offered already.</param>
    /// <param name="vPanel">The panel with the price.</param>
    public void ResetCTRL(KQ_ResourceType eType, long lNeed, long lOwned, long lOffered, TributePanel vPanel)
    {
        m_eResType = eType;
        m_lNeedValue = lNeed;
        m_lHoldingValue = lOwned;
        m_lAlreadyStorageValue = lOffered;
        m_vAncientMaterialStorageCtrl = vPanel;
        ResetBaseInfo();
        ResetSlider(lChosen: 0);
    }

    /// <summary>
    /// Shows the new numbers after the player's tributes have changed. The slider keeps its value, unless the player
    /// has offered tributes.
    /// </summary>
    /// <param name="lOffered">Number of tributes that the player has offered already.</param>
    public void Follow(long lOffered)
    {
        var isUnchanged = lOffered == m_lAlreadyStorageValue;
        var lChosen = isUnchanged ? m_lChangeValue : 0;
        m_lHoldingValue = Account.GetResources(m_eResType);
        m_lAlreadyStorageValue = lOffered;
        ResetBaseInfo();
        ResetSlider(lChosen);
    }

    /// <summary>Called when the slider has moved.</summary>
    public void OnSlider()
    {
        if (m_bOnSlider)
            ResetInfoBySlider((long)(m_vSlider.Value * m_lSilderMaxValue));
    }

    public void OnIncrease() => Choose(Math.Min(m_lChangeValue + 1, m_lSilderMaxValue));

    public void OnDecrease() => Choose(Math.Max(m_lChangeValue - 1, 0));

    /// <summary>Shows the tribute, and how many of them the player has.</summary>
    private void ResetBaseInfo()
    {
        m_vMaterialICON.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResType);
        ResetFormatKEY(m_vMaterialNAME, KQ_ResourceData.GetNameKeyData(m_eResType));
        ResetFormatKEY(m_vHoldingVALUE, "text_key_ancient_tribute_held", TextFormatter.Amount(m_lHoldingValue));
    }

    /// <summary>
    /// Limits the slider to what the set still needs and the player has. If there is nothing to offer, a text tells
    /// why.
    /// </summary>
    private void ResetSlider(long lChosen)
    {
        var lOwned = m_lHoldingValue;
        var lOffered = m_lAlreadyStorageValue;
        var lMissing = m_lNeedValue - lOffered;
        var iHighestAllowed = KQ_ResourceData.GetAncientResourcesCountMax(m_eResType);
        var lMaxOffer = Math.Clamp(Math.Min(lOwned, lMissing), 0, iHighestAllowed);
        m_lSilderMaxValue = lMaxOffer;
        m_vVIEWs.ShowOnly(lMaxOffer > 0 ? SliderView : ReasonView);
        SetSliderSteps(lMaxOffer);

        var isComplete = lMissing <= 0;
        ResetFormatKEY(m_vWarnnig, isComplete ? "text_key_ui_material_full_storage" : "text_key_ui_material_empty");
        m_vWarnnig.Colour = isComplete ? m_vFullCOLOR : m_vEmptyCOLOR;
        Choose(Math.Min(lChosen, lMaxOffer));
    }

    /// <summary>
    /// Lets the slider stop only at whole numbers, from 0 to the maximum, if there are few tributes. An arrow key
    /// normally moves it by a tenth, which would be less than one tribute then.
    /// </summary>
    private void SetSliderSteps(long lMaxOffer)
    {
        const int MovesFreely = 0;
        var bHasFewTributes = lMaxOffer <= 10;
        m_vSlider.Steps = bHasFewTributes ? (int)lMaxOffer + 1 : MovesFreely;
    }

    /// <summary>Moves the slider to a number of tributes.</summary>
    private void Choose(long lAmount)
    {
        // The slider calls OnSlider at once. That must not use its value, because rounding could make it one tribute
        // less.
        m_bOnSlider = false;
        m_vSlider.Value = lAmount / (float)Math.Max(1, m_lSilderMaxValue);
        m_bOnSlider = true;
        ResetInfoBySlider(lAmount);
    }

    /// <summary>Shows how many tributes the set would have, and updates the price.</summary>
    private void ResetInfoBySlider(long lAmount)
    {
        m_lChangeValue = lAmount;
        ResetFormatKEY(
            m_vInfoVALUE,
            "text_key_ui_format_reinforce_max_value",
            m_lAlreadyStorageValue + lAmount,
            m_lNeedValue
        );
        m_vInfoVALUE.Colour = Theme.Colours[lAmount > 0 ? "accent" : "text1"];
        m_vAncientMaterialStorageCtrl.OrNull()?.ResetPriceGold();
    }
}
