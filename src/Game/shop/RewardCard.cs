namespace Orvane.Game;

/// <summary>One card of the reveal: it flies in face down, and shows its face from the middle of its turn on.</summary>
public sealed class RewardCard : KQ_Component
{
    /// <summary>Plain, silver and gold.</summary>
    [Needed]
    public SceneObject[] m_vBacks = [];

    /// <summary>Turned by half a circle, so that it reads right once the card is.</summary>
    [Needed]
    public SceneObject m_vFace = null!;

    [Needed]
    public KQ_ItemCtrl m_vSlot = null!;

    /// <summary>The way in.</summary>
    [Needed]
    public Tween m_vEntry = null!;

    /// <summary>Half a circle about the upright axis; it ends in <see cref="OnTurned"/>.</summary>
    [Needed]
    public TurnTween m_vTurn = null!;

    /// <summary>Lights up behind an open card, in the colour of its grade.</summary>
    public Sprite? m_vGlow;

    /// <summary>The same, from the legend grade on.</summary>
    public Sprite? m_vRays;

    private KQ_ShopResultItemCtrl? m_vHost;

    public KQ_ItemBase? Item { get; private set; }

    public KQ_RandomResourceItem? Resource { get; private set; }

    /// <summary>Its turn has begun.</summary>
    public bool IsTurned { get; private set; }

    /// <summary>Its turn has ended.</summary>
    public bool IsOpen { get; private set; }

    public void Deal(
        KQ_ShopResultItemCtrl vHost,
        KQ_ItemBase? vItem,
        KQ_RandomResourceItem? vResource,
        int iBack,
        float fDelay,
        Callback? onArrived
    )
    {
        (m_vHost, Item, Resource) = (vHost, vItem, vResource);
        m_vBacks.ShowOnly(iBack);
        m_vEntry.Delay = fDelay;
        if (onArrived != null)
            m_vEntry.Finished.Add(onArrived);

        Owner.SetActive(true);
    }

    public void Pick() => m_vHost.OrNull()?.PickCard(this);

    public void Turn(float fDelay)
    {
        if (IsTurned)
            return;

        IsTurned = true;
        m_vTurn.Owner.Get<Button>().OrNull()?.Style = null;
        m_vTurn.Delay = fDelay;
        m_vTurn.PlayForward();
    }

    public void OnTurned()
    {
        IsOpen = true;
        ShowFace();
        var bHigh = Item?.a_eGrade >= KQ_ItemGradeType.legend;
        Light(m_vGlow, Item != null || Resource != null);
        Light(m_vRays, bHigh);
        m_vSlot.SetWhiteBack(0);
        Sounds.Play(bHigh ? "ui_reward_high" : "ui_reward");
        m_vHost.OrNull()?.OnRotationFinished(this);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vTurn.Progress >= 0.5f)
            ShowFace();
    }

    private void ShowFace()
    {
        if (m_vFace.Active)
            return;

        m_vBacks.ShowOnly(-1);
        m_vFace.SetActive(true);
        if (Item != null)
            m_vSlot.ResetITEM(Item, KQ_InventoryIconType.big);
        else if (Resource != null)
            m_vSlot.ResetResourceItemUI(Resource);
        else
            m_vSlot.EmptyItemUI();
    }

    private void Light(Sprite? vLight, bool bOn)
    {
        vLight.OrNull()?.Owner.SetActive(bOn);
        if (Item != null)
            vLight.OrNull()?.Colour = KQ_ResMGR.GetRatingColor(Item.a_eGrade);
    }
}
