namespace Orvane.Game;

/// <summary>Switch for a boost in the window of a stage. The choice is remembered for the next stage.</summary>
public class KQ_BoostCtrl : KQ_Component
{
    /// <summary>Kind of the boost.</summary>
    public KQ_BoostType m_vBoostType = KQ_BoostType.none;

    /// <summary>Touch area. Disabled if the account has no such boost.</summary>
    public TouchArea? m_vBoostCollider;

    public Sprite? m_vBoostItem;

    /// <summary>Mark of a selected boost. The boost is selected if this object is active.</summary>
    [Needed]
    public SceneObject m_vBoostSelectMark = null!;

    /// <summary>Number of boosts that the account has.</summary>
    public Label? m_vBoostQuantitys;

    /// <summary>Button that leads to the shop. Shown if the account has no such boost.</summary>
    public SceneObject? m_vPurchase;

    private KQ_StagePrepareCtrl? m_vParent;

    /// <summary>True if the boost is selected.</summary>
    [NotContent]
    public bool a_isUse
    {
        get => m_vBoostSelectMark.Active;
        set => m_vBoostSelectMark.SetActive(value);
    }

    public int a_iResource => Account.GetBoost(m_vBoostType);

    /// <summary>
    /// Shows how many boosts the account has. If the last one has been used, the boost is no longer selected.
    /// </summary>
    public void ResetBoost(KQ_StagePrepareCtrl vParent)
    {
        m_vParent = vParent;
        var hasBoost = a_iResource > 0;
        if (a_isUse && !hasBoost)
        {
            a_isUse = false;
            UpdateBoostUseState();
        }

        ResetFormatKEY(m_vBoostQuantitys, PlainValueKey, a_iResource);
        m_vBoostCollider.OrNull()?.Enabled = hasBoost;
        m_vBoostItem.OrNull()?.Alpha = hasBoost ? 1 : 0.5f;
        m_vPurchase.OrNull()?.SetActive(!hasBoost);
    }

    /// <summary>Selects the boost, or removes the selection.</summary>
    public void Reserve() => Select(!a_isUse);

    public void Release() => a_isUse = false;

    /// <summary>Selects the boost if the player has used it in the last stage and has another one.</summary>
    public void OnBoostState()
    {
        var vConfig = KQ_ResMGR.a_inst;
        var iLastChoice = m_vBoostType switch
        {
            KQ_BoostType.Gold => vConfig.a_iUseGoldBoost,
            KQ_BoostType.Exp => vConfig.a_iUseExpBoost,
            KQ_BoostType.Item => vConfig.a_iUseItemBoost,
            _ => 0,
        };
        Select(iLastChoice == 1 && a_iResource > 0);
    }

    /// <summary>Remembers the choice for the next stage.</summary>
    public void UpdateBoostUseState()
    {
        var vConfig = KQ_ResMGR.a_inst;
        var iChoice = a_isUse ? 1 : 0;
        switch (m_vBoostType)
        {
            case KQ_BoostType.Gold:
                vConfig.a_iUseGoldBoost = iChoice;
                break;
            case KQ_BoostType.Exp:
                vConfig.a_iUseExpBoost = iChoice;
                break;
            case KQ_BoostType.Item:
                vConfig.a_iUseItemBoost = iChoice;
                break;
        }
    }

    private void Select(bool bUse)
    {
        if (!m_vParent.Exists())
            return;

        a_isUse = bUse;
        m_vParent.ResetMaximumInfo();
        UpdateBoostUseState();
    }
}

/// <summary>
/// Switch for a buff that the player can buy with the start of a stage. It costs gold and lasts for that run.
/// </summary>
public class KQ_ConsumItemCtrl : KQ_SimpleComp
{
    /// <summary>Price of the buff.</summary>
    public Label? m_vPay;

    /// <summary>Mark of a selected buff. The buff is selected if this object is active.</summary>
    [Needed]
    public SceneObject m_vSelectMark = null!;

    /// <summary>Touch area. Disabled if the player has too little gold.</summary>
    public TouchArea? m_vCollider;

    /// <summary>True if the buff is selected.</summary>
    [NotContent]
    public bool isUse
    {
        get => m_vSelectMark.Active;
        set => m_vSelectMark.SetActive(value);
    }

    public int Pay => KQ_StageConsumables.m_iPrice;

    private bool CanPay => Account.a_lGold >= Pay;

    /// <summary>Shows the price. If the player can't pay it any more, the buff is no longer selected.</summary>
    public void ResetConsum()
    {
        if (!CanPay)
            isUse = false;

        ShowPrice(m_vPay, Pay, !CanPay);
        m_vCollider.OrNull()?.Enabled = CanPay;
    }

    /// <summary>Selects the buff, or removes the selection.</summary>
    public void Reserve() => isUse = !isUse && CanPay;

    public void Release() => isUse = false;
}
