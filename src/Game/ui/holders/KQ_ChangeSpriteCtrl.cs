namespace Orvane.Game;

public enum KQ_ChangeSpriteType
{
    Random,
    AutoIndexing,
}

/// <summary>A sprite's name, which may differ by language.</summary>
[LayoutRecord]
public class KQ_ChangeSpriteProperty
{
    /// <summary>The name, unless the key gives one.</summary>
    public string m_strSpriteName = "";

    /// <summary>A key whose text is the name.</summary>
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
    /// Shows the key's sprite, else the named one, and answers the name. With neither the sprite stays as it is.
    /// </summary>
    internal static string Show(Sprite? vSprite, string strName, string strKEY)
    {
        var strShown = Localization.Has(strKEY) ? Localization.Get(strKEY) : strName;
        if (!string.IsNullOrEmpty(strShown))
            vSprite.OrNull()?.SpriteName = strShown;

        return strShown;
    }
}

/// <summary>Shows one of several sprites at each call: any, or the next until the last repeats.</summary>
public class KQ_ChangeSpriteCtrl : KQ_SimpleComp
{
    /// <summary>The sprite that changes.</summary>
    public Sprite? m_vSprite;

    /// <summary>How the next one is chosen.</summary>
    public KQ_ChangeSpriteType m_eType;

    /// <summary>The next one in order.</summary>
    public int m_iSelectIndex;

    /// <summary>The sprites to choose from.</summary>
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

    public void DoChangeSprite()
    {
        if (m_vSpriteProperty.Count > 0)
        {
            var vChosen = m_vSpriteProperty[NextIndex(m_vSpriteProperty.Count - 1)];
            vChosen.a_strSpriteName = KQ_ChangeSpriteProperty.Show(
                m_vSprite,
                vChosen.a_strSpriteName,
                vChosen.a_strSpriteNameKEY
            );
        }
    }

    private int NextIndex(int iLast)
    {
        if (m_eType != KQ_ChangeSpriteType.AutoIndexing)
            return m_eType == KQ_ChangeSpriteType.Random ? LocalRandom.Range(0, iLast + 1) : 0;

        var iIndex = Math.Clamp(m_iSelectIndex, 0, iLast);
        m_iSelectIndex = Math.Min(iLast, iIndex + 1);
        return iIndex;
    }
}
