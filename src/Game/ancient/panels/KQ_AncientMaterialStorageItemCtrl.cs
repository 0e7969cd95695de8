namespace Orvane.Game;

/// <summary>One tribute, and how much of it is to be fed.</summary>
public class KQ_AncientMaterialStorageItemCtrl : KQ_SimpleComp
{
    /// <summary>The slider with its buttons, and the warning that stands in its place.</summary>
    public SceneObject[] m_vVIEWs = [];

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
    private long m_lChangeValue,
        m_lAlreadyStorageValue,
        m_lHoldingValue,
        m_lNeedValue,
        m_lSilderMaxValue;
    private AncientFeeding? m_vAncientMaterialStorageCtrl;
    private bool m_bOnSlider = true;

    public KQ_ResourceType a_eResType => m_eResType;

    /// <summary>What the player has chosen to give.</summary>
    public long a_lAmount => m_lChangeValue;

    public void ResetCTRL(KQ_ResourceType eType, long lNeed, long lHeld, long lFed, AncientFeeding vStorage)
    {
        (m_eResType, m_lNeedValue, m_lHoldingValue, m_lAlreadyStorageValue) = (eType, lNeed, lHeld, lFed);
        m_vAncientMaterialStorageCtrl = vStorage;
        ResetBaseInfo();
        ResetSlider(0);
    }

    /// <summary>
    /// What the player has chosen to give stays, as far as he still has it, unless he has given it unheard.
    /// </summary>
    public void Follow(long lFed)
    {
        long lChosen = lFed == m_lAlreadyStorageValue ? m_lChangeValue : 0;
        (m_lHoldingValue, m_lAlreadyStorageValue) = (Account.GetResources(m_eResType), lFed);
        ResetBaseInfo();
        ResetSlider(lChosen);
    }

    public void OnSlider()
    {
        if (m_bOnSlider)
            ResetInfoBySlider((long)(m_vSlider.Value * m_lSilderMaxValue));
    }

    public void OnIncrease() => Choose(Math.Min(m_lChangeValue + 1, m_lSilderMaxValue));

    public void OnDecrease() => Choose(Math.Max(m_lChangeValue - 1, 0));

    private void ResetBaseInfo()
    {
        m_vMaterialICON.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResType);
        ResetFormatKEY(m_vMaterialNAME, KQ_ResourceData.GetNameKeyData(m_eResType));
        ResetFormatKEY(m_vHoldingVALUE, "text_key_ancient_tribute_held", TextFormatter.Amount(m_lHoldingValue));
    }

    private void ResetSlider(long lChosen)
    {
        long lLacking = m_lNeedValue - m_lAlreadyStorageValue;
        m_lSilderMaxValue = Math.Clamp(
            Math.Min(m_lHoldingValue, lLacking),
            0,
            KQ_ResourceData.GetAncientResourcesCountMax(m_eResType)
        );
        m_vVIEWs.ShowOnly(m_lSilderMaxValue > 0 ? 0 : 1);
        ResetFormatKEY(m_vWarnnig, lLacking <= 0 ? "text_key_ui_material_full_storage" : "text_key_ui_material_empty");
        m_vWarnnig.Colour = lLacking <= 0 ? m_vFullCOLOR : m_vEmptyCOLOR;
        Choose(Math.Min(lChosen, m_lSilderMaxValue));
    }

    // The slider reports the value at once, and rounding would make one less of it.
    private void Choose(long lAmount)
    {
        m_bOnSlider = false;
        m_vSlider.Value = lAmount / (float)Math.Max(1, m_lSilderMaxValue);
        m_bOnSlider = true;
        ResetInfoBySlider(lAmount);
    }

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
