namespace Orvane.Game;

/// <summary>Replaces the sprite of its object once, some time after it has appeared.</summary>
public class ChangeSprite : Component
{
    /// <summary>The name of the new sprite. Not used if <see cref="m_strKey"/> has a text.</summary>
    public string m_strSprite = "";

    /// <summary>A text key whose text is the name of the sprite. So the sprite can differ by language.</summary>
    public string m_strKey = "";

    /// <summary>Seconds of the game's time until the sprite is replaced.</summary>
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
