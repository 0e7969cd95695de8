namespace Orvane.Engine;

/// <summary>What a camera shows where there are no meshes.</summary>
public enum Backdrop
{
    Sky,
    Colour,

    /// <summary>The picture of the cameras that draw before this one.</summary>
    None,
}

/// <summary>
/// Draws the 3D world as seen from its object, which looks forward (+z). Points in the window go from (0, 0) at the
/// bottom left to (1, 1) at the top right.
/// </summary>
public sealed class Camera : RegisteredComponent<Camera>
{
    /// <summary>Vertical field of view in degrees.</summary>
    public float FieldOfView = 42;

    /// <summary>
    /// Smallest ratio of width to height at which <see cref="FieldOfView"/> applies. In a narrower window, the camera
    /// shows more at the top and bottom, so that nothing is cut off at the sides.
    /// </summary>
    public float LeastAspect;

    /// <summary>Distance in metres below which nothing is drawn.</summary>
    public float Near = 0.2f;

    /// <summary>Distance in metres beyond which nothing is drawn.</summary>
    public float Far = 400;

    /// <summary>The part of the window that the picture fills, in window points.</summary>
    public Rect Viewport = new(0, 0, 1, 1);

    /// <summary>Cameras with higher numbers draw later, over the pictures of the others.</summary>
    public int Order;

    /// <summary>Names of the layers that the camera draws. If there are none, it draws all layers.</summary>
    public string[] Layers = [];

    public Backdrop Backdrop;
    public Colour BackdropColour = Colour.Black;

    /// <summary>
    /// For a menu with a 3D background: figures within this many metres are drawn in every frame, in front of
    /// everything else. Without a graphics card, the rest is drawn once and then kept as a picture. 0 draws everything
    /// in every frame.
    /// </summary>
    public float LiveRange;

    /// <summary>Effect scripts set this to request a depth texture. Every camera has one anyway.</summary>
    public bool KeepsDepth;

    /// <summary>
    /// An object that must stay visible, usually the player's hero. Scenery in front of it becomes transparent.
    /// </summary>
    [NotContent]
    public SceneObject? Subject;

    /// <summary>
    /// True if figures in front of the subject also become transparent. In a fight, only giants and
    /// <see cref="SeeThroughObjects"/> do, and only a little, so that players don't overlook an enemy.
    /// </summary>
    public bool SeesThroughFigures;

    /// <summary>Figures that become transparent in front of the subject, for example its companions.</summary>
    public List<SceneObject> SeeThroughObjects { get; } = [];

    /// <summary>
    /// Brightness from which a pixel causes bloom although its material does not glow, in linear light. The darkest of
    /// its three colours counts.
    /// </summary>
    public float BloomThreshold = 0.865f;

    /// <summary>The active camera that draws first, or null if there is none.</summary>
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

    /// <summary>
    /// Converts from world space to the space of the camera. The game's space is left-handed and that of OpenGL
    /// right-handed, so this matrix also mirrors the z axis.
    /// </summary>
    public Matrix4x4 ViewMatrix => ViewFrom(Owner.Position, Owner.Rotation);

    /// <summary>Half the width and height that the camera sees at a distance of one metre.</summary>
    public Vector2 HalfSizeAtOneMetre
    {
        get
        {
            const float smallestDivisor = 1e-3f;
            var pixels = Viewport.Size * Screen.Size;
            float aspect = pixels.X / MathF.Max(pixels.Y, smallestDivisor);
            float widening = MathF.Max(LeastAspect / MathF.Max(aspect, smallestDivisor), 1);
            return new Vector2(aspect, 1) * widening * MathF.Tan(float.DegreesToRadians(FieldOfView) / 2);
        }
    }

    /// <summary>The perspective projection for OpenGL.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            var halfSize = HalfSizeAtOneMetre;
            float depth = Near - Far;
            return new Matrix4x4
            {
                M11 = 1 / halfSize.X,
                M22 = 1 / halfSize.Y,
                M33 = (Far + Near) / depth,
                M34 = -1,
                M43 = 2 * Far * Near / depth,
            };
        }
    }

    /// <summary>Returns the <see cref="ViewMatrix"/> of a camera at this place.</summary>
    public static Matrix4x4 ViewFrom(Vector3 eye, Quaternion rotation) =>
        Matrix4x4.CreateTranslation(-eye)
        * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation))
        * Matrix4x4.CreateScale(1, 1, -1);

    public bool Sees(string layer) => Layers.Length == 0 || Array.IndexOf(Layers, layer) >= 0;

    /// <summary>
    /// Returns where a point of the world appears in the window. Z is its distance in metres in front of the camera,
    /// and 0 or less if the point is behind the camera.
    /// </summary>
    public Vector3 WorldToViewport(Vector3 point)
    {
        var local = Vector3.Transform(point - Owner.Position, Quaternion.Conjugate(Owner.Rotation));
        float distance = MathF.Max(MathF.Abs(local.Z), 1e-6f);

        // From (-1, -1) at the bottom left of the picture to (1, 1) at the top right.
        var pointInPicture = new Vector2(local.X, local.Y) / (HalfSizeAtOneMetre * distance);
        return new Vector3(Viewport.Centre + pointInPicture * Viewport.Size / 2, local.Z);
    }

    /// <summary>Returns the ray from the camera through a point of the window, for example the mouse.</summary>
    public Ray RayAt(Vector2 windowPoint)
    {
        var pointInPicture = (windowPoint - Viewport.Centre) / Viewport.Size * 2;
        var direction = new Vector3(pointInPicture * HalfSizeAtOneMetre, 1);
        return new Ray(Owner.Position, Vector3.Transform(direction, Owner.Rotation));
    }

    /// <summary>
    /// Runs OnBeforeRender or OnAfterRender of the components on this object. The renderer calls this before and after
    /// it draws the camera's picture.
    /// </summary>
    public void AnnounceRender(bool done) => Owner.CallWorldHook(done ? WorldHook.AfterRender : WorldHook.BeforeRender);
}
