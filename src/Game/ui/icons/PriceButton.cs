namespace Orvane.Game;

/// <summary>
/// A button that shows what its action costs. The price is red if the player cannot pay it. The button still works
/// then, because a message tells the player what is missing.
/// </summary>
public class PriceButton : KQ_Component
{
    /// <summary>What the player pays with.</summary>
    public KQ_ResourceType m_eResource = KQ_ResourceType.gold;

    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vPrice = null!;

    private long m_lPrice;
    private MisclickGuard m_vGuard = null!;

    /// <summary>Shows the price, and enables or disables the button.</summary>
    /// <param name="lPrice">The price, or null if there is nothing to buy.</param>
    /// <param name="bUsable">False to disable the button.</param>
    public void Show(long? lPrice, bool bUsable = true)
    {
        m_lPrice = lPrice ?? 0;
        m_vButton.Usable = bUsable;
        m_vIcon.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResource);
        m_vIcon.Effect = bUsable ? SpriteEffect.None : SpriteEffect.Grey;
        if (lPrice == null)
            m_vPrice.Text = TextFormatter.NoValue;
        else
            ResetWealth(m_vPrice, m_lPrice);

        UpdatePriceColour();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vGuard = m_vButton.Owner.Add<MisclickGuard>();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vGuard.Enabled = m_eResource == KQ_ResourceType.odin;
        UpdatePriceColour();
    }

    /// <summary>Shows the price in grey if the button is disabled, and in red if the player cannot pay it.</summary>
    private void UpdatePriceColour()
    {
        string strColour;
        if (!m_vButton.Usable)
            strColour = "text3";
        else if (Account.GetResources(m_eResource) < m_lPrice)
            strColour = "danger";
        else
            strColour = "text1";

        m_vPrice.Colour = Theme.Colours[strColour];
    }
}
