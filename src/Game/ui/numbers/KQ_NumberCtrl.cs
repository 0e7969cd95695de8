namespace Orvane.Game;

/// <summary>A whole number that consists of one sprite for each digit, such as the damage of a hit.</summary>
/// <remarks>
/// The digits are turned round, so that they can be read when the object looks at the camera. Among normal widgets,
/// turn the object by 180 degrees.
/// </remarks>
public class KQ_NumberCtrl : KQ_SimpleComp
{
    // Indices in SpriteNames, after the digits 0 to 9.
    private const int Plus = 10;
    private const int Minus = 11;

    private const int UsualDigits = 6;

    private static readonly IReadOnlyList<string> SpriteNames = [.. "0123456789+-".Select(vCSign => $"num_{vCSign}")];

    /// <summary>The animations that the owner plays when the number appears.</summary>
    public TweenPlayer? m_vTweenGroup;

    /// <summary>The sprite that is copied for each digit. Its pivot must be on the right.</summary>
    public Sprite? m_vDIGIT;

    /// <summary>
    /// An invisible sprite whose colour all digits get. So a single animation can change the colour of the number.
    /// </summary>
    public Sprite? m_vColorCtrl;

    /// <summary>True to show a plus sign before positive numbers.</summary>
    public bool m_bWithSign;

    /// <summary>A sprite before the first digit, such as the symbol of an element.</summary>
    public Sprite? m_vMark;

    /// <summary>While this is false, <see cref="Reset"/> remembers the number but does not show it.</summary>
    public bool m_bEnabled;

    /// <summary>
    /// Number of digits that are created in advance, so that a fight does not stutter when the number first appears.
    /// </summary>
    public int m_iPreparedDIGITs;

    // The digits that are shown. The first one is the last digit of the number.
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

    /// <summary>The owner sets this to true when the animation of the number has ended.</summary>
    public bool a_bFinished
    {
        get => m_bFinished;
        set => m_bFinished = value;
    }

    public TweenPlayer? a_vTweenGroup => m_vTweenGroup;

    public int a_iNumber => m_iNumber;

    /// <summary>Width of the number, including the sprite before it.</summary>
    public float a_fWidth { get; private set; }

    /// <summary>
    /// Returns the sprite at a position. If there is none yet, creates it as a copy of <see cref="m_vDIGIT"/>. Position
    /// 0 is the last digit.
    /// </summary>
    public virtual Sprite? GetDIGIT(int iIndex)
    {
        while (m_vDIGITs.Count <= iIndex && m_vDIGIT.Exists())
        {
            if (!m_vSpareDIGITs.TryPop(out var vDigit))
                vDigit = CreateDigit(m_vDIGIT);

            vDigit.Owner.SetActive(true);
            var bHasSharedColour = m_vColorCtrl.Exists();
            if (bHasSharedColour)
                vDigit.Colour = m_vColor;

            m_vDIGITs.Add(vDigit);
        }

        return m_vDIGITs.At(iIndex);
    }

    /// <summary>
    /// Creates a digit that is turned round: numbers look away from the camera, so players see them from behind.
    /// </summary>
    private Sprite CreateDigit(Sprite vTemplate)
    {
        var vDigit = vTemplate.Owner.Clone(Owner).Get<Sprite>()!;
        vDigit.Owner.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI);
        return vDigit;
    }

    /// <summary>Hides all digits behind the given number of them, and keeps them for later.</summary>
    public virtual void TrimDIGITs(int iCount)
    {
        for (var i = m_vDIGITs.Count - 1; i >= Math.Max(0, iCount); i--)
        {
            m_vDIGITs[i].Owner.SetActive(false);
            m_vSpareDIGITs.Push(m_vDIGITs[i]);
            m_vDIGITs.RemoveAt(i);
        }
    }

    /// <summary>Shows a digit or sign at a position, and returns its width.</summary>
    /// <param name="iIndex">The position. 0 is the last digit.</param>
    /// <param name="iDigit">0 to 9, or 10 for a plus sign, and 11 for a minus sign.</param>
    public virtual int ResetDIGIT(int iIndex, int iDigit)
    {
        if (iDigit is < 0 or > Minus || GetDIGIT(iIndex).OrNull() is not { } vDigit)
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

    /// <summary>Shows a number. It is centred on this object.</summary>
    public virtual void Reset(int iNumber)
    {
        m_iNumber = iNumber;
        if (!m_vDIGIT.Exists() || !m_bEnabled)
            return;

        var iWidth = ShowDigits(iNumber);
        PlaceDigits(iWidth);
    }

    /// <summary>
    /// Copies the colour of <see cref="m_vColorCtrl"/> to the digits. The owner calls this in every frame.
    /// </summary>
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

        // Create the digits now and hide them again.
        var iShown = m_vDIGITs.Count;
        GetDIGIT(m_iPreparedDIGITs - 1);
        TrimDIGITs(iShown);
    }

    /// <summary>
    /// Sets the sprites of all digits and signs, from the last digit to the first. Returns their width.
    /// </summary>
    private int ShowDigits(int iNumber)
    {
        var iPosition = 0;
        var iWidth = 0;

        // As a long, because the lowest int has no absolute value.
        var lRest = Math.Abs((long)iNumber);
        do
        {
            iWidth += ResetDIGIT(iPosition, (int)(lRest % 10));
            iPosition++;
            lRest /= 10;
        } while (lRest > 0);

        if (iNumber < 0 || m_bWithSign)
        {
            iWidth += ResetDIGIT(iPosition, iNumber < 0 ? Minus : Plus);
            iPosition++;
        }

        TrimDIGITs(iPosition);
        return iWidth;
    }

    /// <summary>
    /// Places the digits, and the sprite before them (<see cref="m_vMark"/>), side by side around the centre.
    /// </summary>
    private void PlaceDigits(int iWidth)
    {
        var vMark = m_vMark.OrNull() is { Owner.Active: true } ? m_vMark : null;
        a_fWidth = iWidth + (vMark?.Width ?? 0);

        // Players see the object from behind, so its X axis points to the left. Begin on the right with the last digit,
        // which is the first one in the list.
        var fX = -a_fWidth / 2;
        foreach (var vDigit in m_vDIGITs)
        {
            vDigit.Owner.LocalPosition = Vector3.UnitX * fX;
            fX += vDigit.Width;
        }

        // A digit is positioned by its right edge, but the sprite before the digits by its centre.
        vMark?.Owner.LocalPosition = Vector3.UnitX * (fX + vMark.Width / 2);
    }
}
