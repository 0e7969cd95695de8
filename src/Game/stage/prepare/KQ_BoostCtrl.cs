namespace Orvane.Game;

/// <summary>The switch of one boost. The choice is remembered for the next stage.</summary>
public class KQ_BoostCtrl : KQ_Component
{
    public KQ_BoostType m_vBoostType = KQ_BoostType.none;

    /// <summary>Off while the account has none.</summary>
    public TouchArea? m_vBoostCollider;

    public Sprite? m_vBoostItem;

    /// <summary>Whether this is active is the selection.</summary>
    [Needed]
    public SceneObject m_vBoostSelectMark = null!;

    public Label? m_vBoostQuantitys;

    /// <summary>Leads to more; shown while the account has none.</summary>
    public SceneObject? m_vPurchase;

    private KQ_StagePrepareCtrl? m_vParent;

    [NotContent]
    public bool a_isUse
    {
        get => m_vBoostSelectMark.Active;
        set => m_vBoostSelectMark.SetActive(value);
    }

    public int a_iResource => Account.GetBoost(m_vBoostType);

    public void ResetBoost(KQ_StagePrepareCtrl vParent)
    {
        m_vParent = vParent;
        var bOwned = a_iResource > 0;
        if (a_isUse && !bOwned)
        {
            Release();
            UpdateBoostUseState();
        }

        ResetFormatKEY(m_vBoostQuantitys, m_strValueKEY, a_iResource);
        m_vBoostCollider.OrNull()?.Enabled = bOwned;
        m_vBoostItem.OrNull()?.Alpha = bOwned ? 1 : 0.5f;
        m_vPurchase.OrNull()?.SetActive(!bOwned);
    }

    public void Reserve() => Select(!a_isUse);

    public void Release() => a_isUse = false;

    public void OnBoostState()
    {
        var vRes = KQ_ResMGR.a_inst;
        var iRemembered = m_vBoostType switch
        {
            KQ_BoostType.Gold => vRes.a_iUseGoldBoost,
            KQ_BoostType.Exp => vRes.a_iUseExpBoost,
            KQ_BoostType.Item => vRes.a_iUseItemBoost,
            _ => 0,
        };

        Select(iRemembered == 1 && a_iResource > 0);
    }

    /// <summary>What has been used up is forgotten, or the next piece would be spent unasked.</summary>
    public void UpdateBoostUseState()
    {
        var (vRes, iUse) = (KQ_ResMGR.a_inst, a_isUse && a_iResource > 0 ? 1 : 0);
        switch (m_vBoostType)
        {
            case KQ_BoostType.Gold:
                vRes.a_iUseGoldBoost = iUse;
                break;
            case KQ_BoostType.Exp:
                vRes.a_iUseExpBoost = iUse;
                break;
            case KQ_BoostType.Item:
                vRes.a_iUseItemBoost = iUse;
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

/// <summary>The switch of something that is bought for gold with the start, and lasts for that run.</summary>
public class KQ_ConsumItemCtrl : KQ_SimpleComp
{
    public Label? m_vPay;

    /// <summary>Whether this is active is the selection.</summary>
    [Needed]
    public SceneObject m_vSelectMark = null!;

    /// <summary>Off while the gold is too little.</summary>
    public TouchArea? m_vCollider;

    [NotContent]
    public bool isUse
    {
        get => m_vSelectMark.Active;
        set => m_vSelectMark.SetActive(value);
    }

    public int Pay => KQ_StageConsumables.m_iPrice;

    private bool CanPay => Account.a_lGold >= Pay;

    public void ShowPay()
    {
        isUse &= CanPay;
        ShowPrice(m_vPay, Pay, !CanPay);
        m_vCollider.OrNull()?.Enabled = CanPay;
    }

    public void Reserve() => isUse = !isUse && CanPay;

    public void Release() => isUse = false;
}
