namespace Orvane.Game;

/// <summary>How <see cref="KQ_ChangeSpriteCtrl"/> selects the next sprite.</summary>
public enum KQ_ChangeSpriteType
{
    Random,

    /// <summary>In order. After the last sprite, it is selected again and again.</summary>
    AutoIndexing,
}

/// <summary>The name of a sprite, which can differ by language.</summary>
[LayoutRecord]
public class KQ_ChangeSpriteProperty
{
    /// <summary>The name of the sprite. Not used if <see cref="m_strSpriteNameKEY"/> has a text.</summary>
    public string m_strSpriteName = "";

    /// <summary>A text key whose text is the name of the sprite.</summary>
    public string m_strSpriteNameKEY = "";

    public string a_strSpriteName
    {
        get => m_strSpriteName;
        set => m_strSpriteName = value;
    }

    public string a_strSpriteNameKEY
    {
        get => m_strSpriteNameKEY;
        set => m_strSpriteNameKEY = value;
    }

    /// <summary>
    /// Shows the sprite that the text key names, or else the one with the given name. Returns the name that was used.
    /// If both are empty, the sprite does not change.
    /// </summary>
    internal static string Show(Sprite? vSprite, string strName, string strKEY)
    {
        var strShown = Localization.Has(strKEY) ? Localization.Get(strKEY) : strName;
        if (!string.IsNullOrEmpty(strShown))
            vSprite.OrNull()?.SpriteName = strShown;

        return strShown;
    }
}

/// <summary>Shows another one of several sprites each time it is called.</summary>
public class KQ_ChangeSpriteCtrl : KQ_SimpleComp
{
    /// <summary>The sprite that changes.</summary>
    public Sprite? m_vSprite;

    /// <summary>How the next sprite is selected.</summary>
    public KQ_ChangeSpriteType m_eType;

    /// <summary>Index of the next sprite, if they are shown in order.</summary>
    public int m_iSelectIndex;

    /// <summary>The sprites that can be shown.</summary>
    public List<KQ_ChangeSpriteProperty> m_vSpriteProperty = [];

    public Sprite? a_vSprite
    {
        get => m_vSprite;
        set => m_vSprite = value;
    }

    public KQ_ChangeSpriteType a_eType
    {
        get => m_eType;
        set => m_eType = value;
    }

    public List<KQ_ChangeSpriteProperty> a_vSpriteProperty
    {
        get => m_vSpriteProperty;
        set => m_vSpriteProperty = value;
    }

    /// <summary>Shows the next sprite.</summary>
    public void DoChangeSprite()
    {
        if (m_vSpriteProperty.Count == 0)
            return;

        var vNext = m_vSpriteProperty[SelectNextIndex()];
        vNext.a_strSpriteName = KQ_ChangeSpriteProperty.Show(
            m_vSprite,
            vNext.a_strSpriteName,
            vNext.a_strSpriteNameKEY
        );
    }

    /// <summary>
    /// Returns the index of the next sprite: a random one, or the next one in order until the last one is reached.
    /// </summary>
    private int SelectNextIndex()
    {
        if (m_eType == KQ_ChangeSpriteType.Random)
            return LocalRandom.Range(0, m_vSpriteProperty.Count);

        var iLast = m_vSpriteProperty.Count - 1;
        var iIndex = Math.Clamp(m_iSelectIndex, 0, iLast);
        m_iSelectIndex = Math.Min(iLast, iIndex + 1);
        return iIndex;
    }
}
