using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>Lets glowing pixels shine into their surroundings and darkens the corners of the picture.</summary>
internal sealed class Bloom(Gl gl, int width, int height) : IDisposable
{
    private readonly RenderTarget near = RenderTarget.Color(gl, width / 8, height / 8, withDepth: false);
    private readonly RenderTarget between = RenderTarget.Color(gl, width / 16, height / 16, withDepth: false);
    private readonly RenderTarget wide = RenderTarget.Color(gl, width / 16, height / 16, withDepth: false);
    private long lastFrame = long.MinValue;
    private bool isAhead;

    /// <summary>
    /// Before the next picture is drawn over the last one: where that helps, takes the glow from the last.
    /// </summary>
    public void Begin(WorldPrograms programs, in Area picture, float threshold)
    {
        // PERF: a software renderer finishes all that it has begun before it reads what it has just drawn. So each step
        // takes what the frame before has left of the step before it, and nobody sees a soft light lag by so little.
        isAhead = gl.IsSoftware && lastFrame == Time.Frame - 1;
        lastFrame = Time.Frame;
        if (!isAhead)
            return;
        Widen(programs, between, wide);
        Widen(programs, near, between);
        Gather(programs, picture, threshold);
    }

    /// <summary>Draws the picture with its bloom into a framebuffer of any size.</summary>
    public void Apply(
        WorldPrograms programs,
        in Area picture,
        float threshold,
        uint framebuffer,
        int toWidth,
        int toHeight
    )
    {
        if (!isAhead)
        {
            Gather(programs, picture, threshold);
            Widen(programs, near, between);
            Widen(programs, between, wide);
        }

        isAhead = false;
        gl.BindFramebuffer(framebuffer);
        gl.Viewport(0, 0, toWidth, toHeight);
        gl.BindTexture(ShaderProgram.HaloSlot, near.Texture);
        gl.BindTexture(ShaderProgram.WideHaloSlot, wide.Texture);
        bool isExact = (toWidth, toHeight) == (picture.Width, picture.Height);
        Pass(
            programs,
            isExact ? programs.FinishExact : programs.Finish,
            picture.Of.Texture,
            default,
            picture.Share,
            picture.End
        );
    }

    public void Dispose()
    {
        near.Dispose();
        between.Dispose();
        wide.Dispose();
    }

    private void Gather(WorldPrograms programs, in Area picture, float threshold)
    {
        near.Bind();
        var step = new Vector4(1f / picture.Of.Width, 1f / picture.Of.Height, MathF.Sqrt(threshold), 0);
        Pass(programs, programs.Gather, picture.Of.Texture, step, picture.Share, picture.End);
    }

    private void Widen(WorldPrograms programs, RenderTarget from, RenderTarget to)
    {
        to.Bind();
        Pass(
            programs,
            programs.Blur,
            from.Texture,
            new Vector4(1f / to.Width, 1f / to.Height, 0, 0),
            Vector2.One,
            Vector2.One
        );
    }

    private void Pass(
        WorldPrograms programs,
        ShaderProgram program,
        uint from,
        Vector4 step,
        Vector2 share,
        Vector2 end
    )
    {
        gl.BindTexture(ShaderProgram.PictureSlot, from);
        program.Use();
        program.SetLook(step, new Vector4(share, end.X, end.Y));
        programs.CoverViewport();
    }

    /// <summary>The lower left part of a picture that is drawn on.</summary>
    public readonly record struct Area(RenderTarget Of, int Width, int Height)
    {
        public Vector2 Share => new Vector2(Width, Height) / new Vector2(Of.Width, Of.Height);

        /// <summary>The middle of its last pixel, behind which lie older ones.</summary>
        public Vector2 End => new Vector2(Width - 0.5f, Height - 0.5f) / new Vector2(Of.Width, Of.Height);
    }
}
