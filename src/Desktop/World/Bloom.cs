using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>Lets glowing pixels shine into their surroundings and darkens the corners of the picture.</summary>
internal sealed class Bloom(Gl gl, int width, int height) : IDisposable
{
    private readonly FrameTarget near = FrameTarget.Color(gl, width / 4, height / 4, withDepth: false);
    private readonly FrameTarget nearSpare = FrameTarget.Color(gl, width / 4, height / 4, withDepth: false);
    private readonly FrameTarget wide = FrameTarget.Color(gl, width / 16, height / 16, withDepth: false);
    private readonly FrameTarget wideSpare = FrameTarget.Color(gl, width / 16, height / 16, withDepth: false);

    /// <summary>Draws the picture with its bloom into a framebuffer of any size.</summary>
    public void Apply(WorldPrograms programs, FrameTarget picture, float threshold, uint framebuffer, int toWidth, int toHeight)
    {
        Pass(programs.Gather, picture, near, new Vector2(1f / picture.Width, 1f / picture.Height));
        Blur(near, nearSpare, near);
        Blur(near, wideSpare, wide);
        Blur(wide, wideSpare, wide);
        WorldTextures.Bind(WorldProgram.HaloSlot, wide.Texture);
        Pass(programs.Merge, near, nearSpare, Vector2.Zero);

        Rlgl.EnableFramebuffer(framebuffer);
        Rlgl.Viewport(0, 0, toWidth, toHeight);
        WorldTextures.Bind(WorldProgram.HaloSlot, nearSpare.Texture);
        WorldTextures.Bind(WorldProgram.PictureSlot, picture.Texture);
        ((toWidth, toHeight) == (picture.Width, picture.Height) ? programs.FinishExact : programs.Finish).Use();
        programs.CoverViewport();

        void Blur(FrameTarget from, FrameTarget between, FrameTarget to)
        {
            Pass(programs.Blur, from, between, new Vector2(1f / to.Width, 0f));
            Pass(programs.Blur, between, to, new Vector2(0f, 1f / to.Height));
        }

        void Pass(WorldProgram program, FrameTarget from, FrameTarget to, Vector2 step)
        {
            to.Bind();
            WorldTextures.Bind(WorldProgram.PictureSlot, from.Texture);
            program.Use();
            program.SetLook(new Vector4(step, MathF.Sqrt(threshold), 0f));
            programs.CoverViewport();
        }
    }

    public void Dispose()
    {
        near.Dispose();
        nearSpare.Dispose();
        wide.Dispose();
        wideSpare.Dispose();
    }
}
