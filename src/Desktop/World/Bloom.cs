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
        // PERF: a software renderer waits for all that it has begun before it reads a picture, so few passes count for more than
        // cheap ones.
        Pass(programs.Gather, picture, near, picture);
        Pass(programs.Blur, near, nearSpare, near);
        Pass(programs.Blur, nearSpare, wideSpare, wide);
        Pass(programs.Blur, wideSpare, wide, wide);
        WorldTextures.Bind(WorldProgram.HaloSlot, wide.Texture);
        Pass(programs.Merge, nearSpare, near, near);

        Rlgl.EnableFramebuffer(framebuffer);
        Rlgl.Viewport(0, 0, toWidth, toHeight);
        WorldTextures.Bind(WorldProgram.HaloSlot, near.Texture);
        WorldTextures.Bind(WorldProgram.PictureSlot, picture.Texture);
        ((toWidth, toHeight) == (picture.Width, picture.Height) ? programs.FinishExact : programs.Finish).Use();
        programs.CoverViewport();

        // It samples from pixel to pixel of the last one.
        void Pass(WorldProgram program, FrameTarget from, FrameTarget to, FrameTarget pace)
        {
            to.Bind();
            WorldTextures.Bind(WorldProgram.PictureSlot, from.Texture);
            program.Use();
            program.SetLook(new Vector4(1f / pace.Width, 1f / pace.Height, MathF.Sqrt(threshold), 0f));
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
