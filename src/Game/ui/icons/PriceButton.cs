namespace Orvane.Game;

/// <summary>
/// A button that bears its price. A price that the account cannot pay turns red; the button stays usable, to say so.
/// </summary>
public class PriceButton : KQ_Component
{
    public KQ_ResourceType m_eResource = KQ_ResourceType.gold;

    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vPrice = null!;

    private long m_lPrice;

    /// <param name="lPrice">None where there is nothing to buy.</param>
    public void Show(long? lPrice, bool bUsable = true)
    {
        // Whoever strikes on after he has paid odin pays no more.
        if (m_eResource == KQ_ResourceType.odin && !m_vButton.Owner.Get<MisclickGuard>().Exists())
            m_vButton.Owner.Add(new MisclickGuard { IsExpected = true });

        m_lPrice = lPrice ?? 0;
        m_vButton.Usable = bUsable;
        m_vIcon.SpriteName = KQ_ResourceData.GetIconKeyData(m_eResource);
        m_vIcon.Effect = bUsable ? SpriteEffect.None : SpriteEffect.Grey;
        if (lPrice == null)
            m_vPrice.Text = TextFormatter.None;
        else
            ResetWealth(m_vPrice, m_lPrice);

        Tint();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Tint();
    }

    private void Tint()
    {
        bool bTooHigh = Account.GetResources(m_eResource) < m_lPrice;
        m_vPrice.Colour = Theme.Colours[
            !m_vButton.Usable ? "text3"
            : bTooHigh ? "danger"
            : "text1"
        ];
    }
}
