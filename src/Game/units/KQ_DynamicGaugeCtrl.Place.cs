using System.Runtime.InteropServices;
using static Orvane.Game.KQ_AnimatableUnit;

namespace Orvane.Game;

// Where the plate hangs: over the head, clear of the panel and of the other players' plates.
public partial class KQ_DynamicGaugeCtrl
{
    private const int HeadDock = 1;
    private const float OverTheFallen = 0.4f;

    /// <summary>How quickly it follows a head that nods, and gives way, per second.</summary>
    private const float NodRate = 6,
        YieldRate = 14;

    // Of the bar, and from a line's middle to its edge.
    private const float HalfBar = 32,
        HalfLine = 10;

    // A plate further than this from its unit would be taken for another's.
    private const float FurthestAside = 24;

    /// <summary>Of a mate's plate, how much is left while it lies over the player's own hero.</summary>
    private const float OverTheHero = 0.25f;

    private Vector3? m_vHead;
    private Vector2 m_vShift;
    private bool m_bPlaced;
    private float m_fShown = 1;

    /// <summary>On the screen, before it gives way.</summary>
    internal Vector2 a_vPoint { get; private set; }

    /// <summary>
    /// A monster may stoop far below its height as it fights, and whoever has fallen or been floored lies on the
    /// ground.
    /// </summary>
    public override Vector3 CalcPOS(KQ_UnitBase? vHost)
    {
        var vUsual = base.CalcPOS(vHost);
        if (!vHost.Exists())
            return vUsual;

        var vHead = Vector3.Zero;
        if (
            vHost is KQ_CharacterCtrl vHero
            && (vHero.IsDie() || vHero.GetCurrentAnimState() is m_iAnimPowerHit or m_iAnimDoPowerHit)
        )
        {
            vHead = vHost.GetHitPoint() + Vector3.UnitY * OverTheFallen;
        }
        else if (vHost is KQ_MonsterCtrl && vHost.GetDockingPoint(HeadDock) is var vDock && vDock != vHost.Owner)
        {
            vHead = vDock.Position;
        }

        if (vHead != Vector3.Zero)
            vHead -= vHost.Owner.Position + Vector3.UnitY * vHost.a_fHeight;

        m_vHead = m_vHead is { } vFormer ? Vector3.Lerp(vFormer, vHead, 1 - MathF.Exp(-NodRate * Time.Delta)) : vHead;
        return vUsual + m_vHead.Value;
    }

    internal void Aim(Camera vCamera) => a_vPoint = FloatingPlace.On(vCamera, Owner.Position);

    internal void Settle(List<FloatingPlace> vTaken)
    {
        if (m_vBaseParent.OrNull() is not { } vBody)
            return;

        var (fHalf, fTop) = (HalfBar, HalfLine);
        Measure(m_vNameLabel, ref fHalf, ref fTop);
        Measure(m_vGuildNameLabel, ref fHalf, ref fTop);
        foreach (var vTitle in m_vMercenaryTitleLocalize ?? [])
            Measure(vTitle.OrNull()?.Owner.Get<Label>(), ref fHalf, ref fTop);

        var (vMiddle, vHalf) = (
            a_vPoint + Vector2.UnitY * (fTop - HalfLine) / 2,
            new Vector2(fHalf, (fTop + HalfLine) / 2)
        );
        var fAside = PanelSides.a_inst.WayOut(Rect.Around(vMiddle, vHalf * 2));
        var vPlace = new FloatingPlace(vMiddle + Vector2.UnitX * fAside, vHalf);

        // Behind the panel nobody is seen, and his name would stand beside it over nobody.
        var bHidden =
            MathF.Abs(fAside) > fHalf + FurthestAside || PanelSides.a_inst.Hides(Rect.Around(vPlace.Middle, vHalf * 2));
        var bOver =
            IsCharacter
            && a_eRelationType != KQ_RelationType.enemy
            && a_vHostUnit != Stage?.a_vMainChar
            && !Rect.Around(vPlace.Middle, vHalf * 2).Intersect(PlateBoard.a_inst.a_vHero).IsEmpty;
        m_fShown = float.Lerp(m_fShown, bOver ? OverTheHero : 1, 1 - MathF.Exp(-NodRate * Time.Delta));
        m_vDisplay.OrNull()?.Get<Widget>()?.Alpha = bHidden ? 0 : m_fShown;
        if (bHidden)
            return;

        if (IsCharacter)
        {
            vPlace.Climb(CollectionsMarshal.AsSpan(vTaken));
            vTaken.Add(vPlace);
        }

        var vShift = vPlace.Middle - vMiddle;
        m_vShift = m_bPlaced ? Vector2.Lerp(m_vShift, vShift, 1 - MathF.Exp(-YieldRate * Time.Delta)) : vShift;
        m_bPlaced = true;

        // Behind a runner's head it would slip under the panel.
        if (MathF.Abs(m_vShift.X) < MathF.Abs(fAside))
            m_vShift.X = fAside;

        vBody.LocalPosition = new Vector3(m_vShift, 0);
    }

    protected override void OnShown()
    {
        base.OnShown();
        PlateBoard.a_inst.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        PlateBoard.a_inst.Remove(this);
        (m_vHead, m_bPlaced) = (null, false);
    }

    private static void Measure(Label? vLabel, ref float fHalf, ref float fTop)
    {
        if (vLabel.OrNull() is not { Owner.ActiveInTree: true, IsEmpty: false } vLine)
            return;

        fHalf = MathF.Max(fHalf, vLine.Size.X / 2);
        fTop = MathF.Max(fTop, vLine.Owner.LocalPosition.Y + HalfLine);
    }
}
