namespace Orvane.Game;

/// <summary>Gives a cutscene's camera the keys that show a unit whole and in the middle, whatever its size and shape.</summary>
public sealed class PortraitKeys : KQ_CompBase
{
    private const float Floor = 0.35f;

    /// <summary>The shares of half the picture that the figure fills at most.</summary>
    private static readonly Vector2 Room = new(0.8f, 0.65f);

    /// <summary>
    /// How far below the middle of the picture its own middle appears, as a share of half the height. Its feet may lie under its name,
    /// but what it says must not cover its head.
    /// </summary>
    private const float Lowered = 0.06f;

    /// <summary>The track of the camera, which stands where the unit stands and is turned like it.</summary>
    [Needed] public ActorTrack m_vTrack = null!;

    /// <summary>The registry id of the unit.</summary>
    public int m_iUnitID;

    /// <summary>Seconds of the keys, and how many times the distance at which the unit fills the picture the camera is then away.</summary>
    public Vector2[] m_vKeys = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        var vUnit = (Screen as KQ_UIBaseEx).OrNone()?.FindUnit<KQ_UnitBase>(m_iUnitID);
        var vPortrait = vUnit.OrNone()?.Owner.Get<Portrait>().OrNone() ?? new Portrait();
        var (fScale, vOpening) = (vUnit.OrNone()?.Owner.WorldScale.Y ?? 1, Camera.Main.OrNone()?.Opening ?? Vector2.One);

        // Nothing of the place may hide him. The camera's control finds the hero again by itself.
        Camera.Main.OrNone()?.Subject = vUnit.OrNone()?.Owner;
        m_vTrack.Keys = Array.ConvertAll(
            m_vKeys, vKey => KeyAt(vKey.X, vKey.X / m_vKeys[^1].X, vKey.Y, vPortrait, fScale, vOpening));
    }

    private static TrackKey KeyAt(float fTime, float fShare, float fAway, Portrait vPortrait, float fScale, Vector2 vOpening)
    {
        var (vMiddle, vHalf) = (vPortrait.Middle * fScale, vPortrait.Size * fScale / 2);
        var vTurn = Rotations.FromEuler(new Vector3(-vPortrait.Above, float.Lerp(vPortrait.From, vPortrait.To, fShare), 0));
        var vWay = Vector3.Transform(Vector3.UnitZ, vTurn);

        // Seen from there: how wide, how high and how deep the box is.
        float Reach(Vector3 vAxis) => Vector3.Dot(Vector3.Abs(Vector3.Transform(vAxis, vTurn)), vHalf);
        var fDistance = fAway * (Reach(Vector3.UnitZ) * 0.5f
            + MathF.Max(Reach(Vector3.UnitX) / (vOpening.X * Room.X), Reach(Vector3.UnitY) / (vOpening.Y * Room.Y)));
        var vPlace = vMiddle + vWay * fDistance;
        vPlace.Y = MathF.Max(vPlace.Y, Floor);
        var vSight = vMiddle + Vector3.UnitY * (Lowered * vOpening.Y * fDistance) - vPlace;
        var fPitch = -float.RadiansToDegrees(MathF.Asin(vSight.Y / vSight.Length()));
        return new TrackKey { At = fTime, Position = vPlace, Euler = new Vector3(fPitch, (Rotations.Bearing(vSight) + 360) % 360, 0) };
    }
}
