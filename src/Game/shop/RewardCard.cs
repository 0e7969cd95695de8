namespace Orvane.Game;

/// <summary>
/// A card that shows something the player has got. It flies in with its back up. When the player turns it, its face
/// appears in the middle of the turn.
/// </summary>
public sealed class RewardCard : KQ_Component
{
    /// <summary>Backs of the card: [0] plain, [1] silver, [2] gold.</summary>
    [Needed]
    public SceneObject[] m_vBacks = [];

    /// <summary>The face. It is rotated by 180 degrees, so that it can be read after the card has turned.</summary>
    [Needed]
    public SceneObject m_vFace = null!;

    [Needed]
    public KQ_ItemCtrl m_vSlot = null!;

    /// <summary>Moves the card to its place.</summary>
    [Needed]
    public Tween m_vEntry = null!;

    /// <summary>Turns the card by 180 degrees, and then calls <see cref="OnTurned"/>.</summary>
    [Needed]
    public TurnTween m_vTurn = null!;

    /// <summary>A glow behind an open card, in the colour of the item's grade.</summary>
    public Sprite? m_vGlow;

    /// <summary>Rays behind an open card with an item of the grade "legend" or higher.</summary>
    public Sprite? m_vRays;

    private KQ_ShopResultItemCtrl? m_vHost;

    /// <summary>The item on the card, or null.</summary>
    public KQ_ItemBase? Item { get; private set; }

    /// <summary>The resource on the card, or null.</summary>
    public KQ_RandomResourceItem? Resource { get; private set; }

    /// <summary>True as soon as the card begins to turn.</summary>
    public bool IsTurned { get; private set; }

    /// <summary>True as soon as the card has finished its turn.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>Prepares the card, and lets it fly in.</summary>
    /// <param name="vHost">The popup, which is told when the player clicks the card and when the card has
    /// turned.</param>
    /// <param name="iBack">Index of <see cref="m_vBacks"/>.</param>
    /// <param name="fDelay">Seconds until the card flies in.</param>
    /// <param name="onArrived">Runs when the card has arrived, or null.</param>
    public void Deal(
        KQ_ShopResultItemCtrl vHost,
        KQ_ItemBase? vItem,
        KQ_RandomResourceItem? vResource,
        int iBack,
        float fDelay,
        Callback? onArrived
    )
    {
        m_vHost = vHost;
        Item = vItem;
        Resource = vResource;
        m_vBacks.ShowOnly(iBack);
        m_vEntry.Delay = fDelay;
        if (onArrived != null)
            m_vEntry.Finished.Add(onArrived);

        Owner.SetActive(true);
    }

    /// <summary>Called by a click on the card.</summary>
    public void Pick() => m_vHost.OrNull()?.PickCard(this);

    /// <summary>Turns the card after a delay in seconds. Does nothing if it was turned before.</summary>
    public void Turn(float fDelay)
    {
        if (IsTurned)
            return;

        IsTurned = true;

        // Without a style, the card no longer counts as a button, and the keyboard focus skips it.
        m_vTurn.Owner.Get<Button>().OrNull()?.Style = null;
        m_vTurn.Delay = fDelay;
        m_vTurn.PlayForward();
    }

    /// <summary>Called when the card has finished its turn. Plays the light and the sound that fit the item.</summary>
    public void OnTurned()
    {
        IsOpen = true;
        ShowFace();
        bool isHighGrade = Item?.a_eGrade >= KQ_ItemGradeType.legend;
        bool hasContent = Item != null || Resource != null;
        ShowLight(m_vGlow, hasContent);
        ShowLight(m_vRays, isHighGrade);
        m_vSlot.SetWhiteBack(fDelay: 0);
        Sounds.Play(isHighGrade ? "ui_reward_high" : "ui_reward");
        m_vHost.OrNull()?.OnRotationFinished(this);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        bool isHalfTurned = m_vTurn.Progress >= 0.5f;
        if (isHalfTurned)
            ShowFace();
    }

    /// <summary>Shows the face instead of the back, with the item or resource.</summary>
    private void ShowFace()
    {
        if (m_vFace.Active)
            return;

        m_vBacks.HideAll();
        m_vFace.SetActive(true);
        if (Item != null)
            m_vSlot.ResetITEM(Item, KQ_InventoryIconType.big);
        else if (Resource != null)
            m_vSlot.ResetResourceItemUI(Resource);
        else
            m_vSlot.EmptyItemUI();
    }

    private void ShowLight(Sprite? vLight, bool bShown)
    {
        vLight.OrNull()?.Owner.SetActive(bShown);
        if (Item != null)
            vLight.OrNull()?.Colour = KQ_ResMGR.GetRatingColor(Item.a_eGrade);
    }
}
