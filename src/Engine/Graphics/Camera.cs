namespace Orvane.Engine;

/// <summary>What a camera shows where no mesh is.</summary>
public enum Backdrop
{
    Sky,
    Colour,

    /// <summary>What the cameras before it have drawn.</summary>
    None,
}

/// <summary>
/// Looks at the 3D world along its object's forward direction. Window points run from (0, 0), bottom left, to (1, 1).
/// </summary>
public sealed class Camera : RegisteredComponent<Camera>
{
    /// <summary>Degrees from the lower edge of the picture to the upper.</summary>
    public float FieldOfView = 42;

    /// <summary>
    /// In a picture narrower than this (width by height) it sees more above and below instead of less at the sides.
    /// </summary>
    public float LeastAspect;

    public float Near = 0.2f;
    public float Far = 400;

    /// <summary>The part of the window that it fills, in window points.</summary>
    public Rect Viewport = new(0, 0, 1, 1);

    /// <summary>Cameras draw from the lowest to the highest.</summary>
    public int Order;

    /// <summary>The layers that it sees; all, when empty.</summary>
    public string[] Layers = [];

    public Backdrop Backdrop;
    public Colour BackdropColour = Colour.Black;

    /// <summary>
    /// For the only camera of a menu: figures nearer than this stand in front of everything, and all else is a
    /// background that a machine without a graphics card may draw once and keep. 0 keeps everything moving.
    /// </summary>
    public float LiveRange;

    /// <summary>Effect scripts ask for the picture's depth through this; every camera has one anyway.</summary>
    public bool KeepsDepth;

    /// <summary>Scenery between the camera and this object is seen through, so that it never hides it.</summary>
    [NotContent]
    public SceneObject? Subject;

    /// <summary>
    /// True if figures are seen through as well. In a fight, only giants and <see cref="SeeThroughObjects"/> are, and
    /// only dimly, so that players don't overlook an enemy.
    /// </summary>
    public bool SeesThroughFigures;

    /// <summary>Who may not hide the subject: those who stand with it, and whoever cannot be overlooked.</summary>
    public List<SceneObject> SeeThroughObjects { get; } = [];

    /// <summary>
    /// How bright, in linear light, a pixel must be in all colours to shine without being a glowing one.
    /// </summary>
    public float BloomThreshold = 0.865f;

    /// <summary>The shown camera that draws first.</summary>
    public static Camera? Main
    {
        get
        {
            Camera? first = null;
            foreach (var camera in ComponentRegistry<Camera>.Shown)
            {
                if (!first.Exists() || camera.Order < first.Order)
                    first = camera;
            }

            return first;
        }
    }

    /// <summary>From the world to the camera. Our left-handed space is mirrored here and nowhere else.</summary>
    public Matrix4x4 ViewMatrix => ViewFrom(Owner.Position, Owner.Rotation);

    /// <summary>Half the picture's width and height at a distance of one metre.</summary>
    public Vector2 HalfSizeAtOneMetre
    {
        get
        {
            var size = Viewport.Size * Screen.Size;
            float aspect = size.X / MathF.Max(size.Y, 1e-3f);
            float widening = MathF.Max(LeastAspect / MathF.Max(aspect, 1e-3f), 1);
            return new Vector2(aspect, 1) * widening * MathF.Tan(float.DegreesToRadians(FieldOfView) / 2);
        }
    }

    public Matrix4x4 Projection
    {
        get
        {
            var opening = HalfSizeAtOneMetre;
            float depth = Near - Far;
            return new(
                1 / opening.X,
                0,
                0,
                0,
                0,
                1 / opening.Y,
                0,
                0,
                0,
                0,
                (Far + Near) / depth,
                -1,
                0,
                0,
                2 * Far * Near / depth,
                0
            );
        }
    }

    public static Matrix4x4 ViewFrom(Vector3 eye, Quaternion rotation) =>
        Matrix4x4.CreateTranslation(-eye)
        * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation))
        * Matrix4x4.CreateScale(1, 1, -1);

    public bool Sees(string layer) => Layers.Length == 0 || Array.IndexOf(Layers, layer) >= 0;

    /// <summary>
    /// Where a point appears in the window. Z is its distance ahead: at 0 or less it lies behind the camera.
    /// </summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var local = Vector3.Transform(point - Owner.Position, Quaternion.Conjugate(Owner.Rotation));
        var inPicture = new Vector2(local.X, local.Y) / (HalfSizeAtOneMetre * MathF.Max(MathF.Abs(local.Z), 1e-6f));
        return new Vector3(Viewport.Centre + inPicture * Viewport.Size / 2, local.Z);
    }

    public Ray RayAt(Vector2 windowPoint)
    {
        var slope = (windowPoint - Viewport.Centre) / Viewport.Size * 2 * HalfSizeAtOneMetre;
        return new Ray(Owner.Position, Vector3.Transform(new Vector3(slope, 1), Owner.Rotation));
    }

    /// <summary>
    /// The drawing side calls this before and after the camera's picture, for the hooks of the components beside it.
    /// </summary>
    public void AnnounceRender(bool done) => Owner.Tell(done ? WorldHook.AfterRender : WorldHook.BeforeRender);
}
