using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>The OpenGL calls that Raylib does not offer, or only together with a flush of its own batch. Needs an open window.</summary>
internal sealed unsafe class Gl
{
    public const int Byte = 0x1400, UnsignedByte = 0x1401, Float = 0x1406, HalfFloat = 0x140B;
    public const int Texture2D = 0x0DE1, MinFilter = 0x2801, MagFilter = 0x2800, WrapS = 0x2802, WrapT = 0x2803, CompareMode = 0x884C;
    public const int Linear = 0x2601, LinearNearestMipmap = 0x2701, Repeat = 0x2901, ClampToEdge = 0x812F, CompareToTexture = 0x884E;
    public const int ColorBit = 0x4000, DepthBit = 0x100, ReadFramebuffer = 0x8CA8, DrawFramebuffer = 0x8CA9;
    public const int DrawFramebufferBinding = 0x8CA6, RendererName = 0x1F01;
    public const int Zero = 0, One = 1, SourceAlpha = 0x302, OneMinusSourceAlpha = 0x303;
    public const int Clockwise = 0x900, CounterClockwise = 0x901, PolygonOffsetFill = 0x8037;
    public const int UniformBuffer = 0x8A11, PixelSource = 0x88EC, StreamDraw = 0x88E0;
    public const int Renderbuffer = 0x8D41, Rgba8 = 0x8058, Depth24 = 0x81A6;

    public readonly delegate* unmanaged<int, void> Enable = (delegate* unmanaged<int, void>)Find("glEnable");
    public readonly delegate* unmanaged<int, void> Disable = (delegate* unmanaged<int, void>)Find("glDisable");
    public readonly delegate* unmanaged<int, void> Clear = (delegate* unmanaged<int, void>)Find("glClear");
    public readonly delegate* unmanaged<void> Flush = (delegate* unmanaged<void>)Find("glFlush");
    public readonly delegate* unmanaged<int, void> FrontFace = (delegate* unmanaged<int, void>)Find("glFrontFace");
    public readonly delegate* unmanaged<float, float, void> PolygonOffset =
        (delegate* unmanaged<float, float, void>)Find("glPolygonOffset");
    public readonly delegate* unmanaged<int, int*, void> GetInteger = (delegate* unmanaged<int, int*, void>)Find("glGetIntegerv");

    public readonly delegate* unmanaged<int, uint, void> BindBuffer = (delegate* unmanaged<int, uint, void>)Find("glBindBuffer");
    public readonly delegate* unmanaged<int, nint, void*, int, void> BufferData =
        (delegate* unmanaged<int, nint, void*, int, void>)Find("glBufferData");
    public readonly delegate* unmanaged<int, uint, uint, nint, nint, void> BindBufferRange =
        (delegate* unmanaged<int, uint, uint, nint, nint, void>)Find("glBindBufferRange");

    public readonly delegate* unmanaged<int, int, int, void> TextureParameter =
        (delegate* unmanaged<int, int, int, void>)Find("glTexParameteri");

    public readonly delegate* unmanaged<int, int, int, int, void> Blend =
        (delegate* unmanaged<int, int, int, int, void>)Find("glBlendFuncSeparate");

    public readonly delegate* unmanaged<int, uint*, void> GenRenderbuffers =
        (delegate* unmanaged<int, uint*, void>)Find("glGenRenderbuffers");
    public readonly delegate* unmanaged<int, uint, void> BindRenderbuffer =
        (delegate* unmanaged<int, uint, void>)Find("glBindRenderbuffer");

    public readonly delegate* unmanaged<int, uint*, void> DeleteRenderbuffers =
        (delegate* unmanaged<int, uint*, void>)Find("glDeleteRenderbuffers");

    public readonly delegate* unmanaged<int, int, int, int, int, void> RenderbufferStorage =
        (delegate* unmanaged<int, int, int, int, int, void>)Find("glRenderbufferStorageMultisample");

    public readonly delegate* unmanaged<int, int, int, int, int, int, int, int, int, int, void> Blit =
        (delegate* unmanaged<int, int, int, int, int, int, int, int, int, int, void>)Find("glBlitFramebuffer");

    /// <summary>Whether the processor draws, for want of a graphics card.</summary>
    public bool IsSoftware { get; } =
        Marshal.PtrToStringUTF8(((delegate* unmanaged<int, nint>)Find("glGetString"))(RendererName)) is { } name
        && (name.Contains("llvmpipe") || name.Contains("softpipe") || name.Contains("Software") || name.Contains("Basic Render"));

    private static nint Find(string name)
    {
        var (file, loader) = OperatingSystem.IsWindows() ? ("opengl32", "wglGetProcAddress")
            : OperatingSystem.IsMacOS() ? ("/System/Library/Frameworks/OpenGL.framework/OpenGL", null)
            : ("libGL.so.1", "glXGetProcAddressARB");
        var library = NativeLibrary.Load(file);
        if (NativeLibrary.TryGetExport(library, name, out var address))
            return address;
        if (loader != null)
        {
            fixed (byte* text = System.Text.Encoding.ASCII.GetBytes(name + '\0'))
                address = ((delegate* unmanaged<byte*, nint>)NativeLibrary.GetExport(library, loader))(text);
        }

        return address != 0 ? address : throw new NotSupportedException($"The graphics driver lacks {name}; the game needs OpenGL 3.3.");
    }
}
