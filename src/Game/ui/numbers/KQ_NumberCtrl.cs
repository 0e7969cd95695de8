namespace Orvane.Game;

/// <summary>
/// A whole number made of digit sprites. It is laid out to be read from the front, as when its object looks at the
/// camera: among flat widgets, turn the object half round.
/// </summary>
public class KQ_NumberCtrl : KQ_SimpleComp
{
    private const int Plus = 10;
    private const int Minus = 11;
    private const int Comma = 12;
    private const int DigitsInGroup = 3;
    private const int UsualDigits = 6;

    private static readonly IReadOnlyList<string> SpriteNames =
    [
        .. "0123456789+-".Select(vCSign => $"num_{vCSign}"),
        "num_comma",
    ];

    /// <summary>What the owner plays when the number appears.</summary>
    public TweenPlayer? m_vTweenGroup;

    /// <summary>Copied for every digit. With its pivot on the right, the row is centred.</summary>
    public Sprite? m_vDIGIT;

    /// <summary>Never drawn: the digits take its colour, so that one tween tints and fades them all.</summary>
    public Sprite? m_vColorCtrl;

    /// <summary>Puts a plus before numbers that have no minus.</summary>
    public bool m_bWithSign;

    /// <summary>Sets the thousands apart, for a number that must be read at a glance.</summary>
    public bool m_bWithCommas;

    /// <summary>Stands before the first digit, such as the sign of an element.</summary>
    public Sprite? m_vMark;

    /// <summary>While this is off, a new number is only remembered.</summary>
    public bool m_bEnabled;

    /// <summary>So many digits are made ahead, for a number that must not make them in the midst of a fight.</summary>
    public int m_iSpareDIGITs;

    protected readonly List<Sprite> m_vDIGITs = new(UsualDigits);
    private readonly Stack<Sprite> m_vSpareDIGITs = new(UsualDigits);
    protected bool m_bFinished = true;
    protected Colour m_vColor = Colour.White;
    protected int m_iNumber;

    public bool a_bEnabled
    {
        get => m_bEnabled;
        set => m_bEnabled = value;
    }

    /// <summary>The owner's mark that it has played this number.</summary>
    public bool a_bFinished
    {
        get => m_bFinished;
        set => m_bFinished = value;
    }

    public TweenPlayer? a_vTweenGroup => m_vTweenGroup;

    public int a_iNumber => m_iNumber;

    /// <summary>From the first digit, or the mark before it, to the last.</summary>
    public float a_fWidth { get; private set; }

    /// <summary>The sprite at that place, counted from the ones; it is made if need be.</summary>
    public virtual Sprite? GetDIGIT(int iIndex)
    {
        while (m_vDIGITs.Count <= iIndex && m_vDIGIT.Exists())
        {
            if (!m_vSpareDIGITs.TryPop(out var vDigit))
            {
                vDigit = m_vDIGIT.Owner.Clone(Owner).Get<Sprite>()!;
                vDigit.Owner.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI);
            }

            vDigit.Owner.SetActive(true);
            if (m_vColorCtrl.Exists())
                vDigit.Colour = m_vColor;

            m_vDIGITs.Add(vDigit);
        }

        return m_vDIGITs.At(iIndex);
    }

    public virtual void TrimDIGITs(int iCount)
    {
        for (var i = m_vDIGITs.Count - 1; i >= Math.Max(0, iCount); i--)
        {
            m_vDIGITs[i].Owner.SetActive(false);
            m_vSpareDIGITs.Push(m_vDIGITs[i]);
            m_vDIGITs.RemoveAt(i);
        }
    }

    /// <summary>
    /// Shows a digit, with 10 the plus, with 11 the minus and with 12 a comma, and answers its width.
    /// </summary>
    public virtual int ResetDIGIT(int iIndex, int iDigit)
    {
        if (iDigit is < 0 or > Comma || GetDIGIT(iIndex).OrNull() is not { } vDigit)
            return 0;

        vDigit.SpriteName = SpriteNames[iDigit];
        vDigit.UseNaturalSize();
        return (int)vDigit.Width;
    }

    public virtual void Add(int iAmount)
    {
        if (iAmount != 0)
            Reset(m_iNumber + iAmount);
    }

    public virtual void Reset(int iNumber)
    {
        m_iNumber = iNumber;
        if (!m_vDIGIT.Exists() || !m_bEnabled)
            return;

        var (iPlaces, iDigits, iWidth) = (0, 0, 0);
        for (var lRest = Math.Abs((long)iNumber); lRest > 0 || iPlaces == 0; lRest /= 10)
        {
            if (m_bWithCommas && iDigits > 0 && iDigits % DigitsInGroup == 0)
                iWidth += ResetDIGIT(iPlaces++, Comma);

            iWidth += ResetDIGIT(iPlaces++, (int)(lRest % 10));
            iDigits++;
        }

        if (iNumber < 0 || m_bWithSign)
            iWidth += ResetDIGIT(iPlaces++, iNumber < 0 ? Minus : Plus);

        TrimDIGITs(iPlaces);
        var vMark = m_vMark.OrNull() is { Owner.Active: true } ? m_vMark : null;
        a_fWidth = iWidth + (vMark?.Width ?? 0);
        var fEdge = -a_fWidth / 2;
        foreach (var vDigit in m_vDIGITs)
        {
            vDigit.Owner.LocalPosition = new Vector3(fEdge, 0, 0);
            fEdge += vDigit.Width;
        }

        vMark?.Owner.LocalPosition = new Vector3(fEdge + vMark.Width / 2, 0, 0);
    }

    /// <summary>The owner calls this in every frame.</summary>
    public virtual void UpdateColor()
    {
        if (!m_vColorCtrl.Exists() || m_vColorCtrl.Colour == m_vColor)
            return;

        m_vColor = m_vColorCtrl.Colour;
        foreach (var vDigit in m_vDIGITs)
            vDigit.Colour = m_vColor;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vColorCtrl.OrNull()?.Enabled = false;
        var iShown = m_vDIGITs.Count;
        GetDIGIT(m_iSpareDIGITs - 1);
        TrimDIGITs(iShown);
    }
}
