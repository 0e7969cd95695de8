namespace Orvane.Game;

/// <summary>Swaps the sprite on its object once, a while after its first frame.</summary>
public class ChangeSprite : Component
{
    /// <summary>The new sprite's name, unless the key gives one.</summary>
    public string m_strSprite = "";

    /// <summary>A key whose text is the name.</summary>
    public string m_strKey = "";

    /// <summary>Scaled seconds until the swap.</summary>
    public float m_fDelay;

    public virtual IEnumerator DoChange()
    {
        yield return Wait.Seconds(m_fDelay);
        if (Owner.Get<Sprite>().OrNull() is { } vSprite)
            m_strSprite = KQ_ChangeSpriteProperty.Show(vSprite, m_strSprite, m_strKey);

        Enabled = false;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Start(DoChange());
    }
}
