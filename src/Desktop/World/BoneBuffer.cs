using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// The bones of all that a camera draws, sent at once. Each draw then only names its own, which leaves drivers that
/// work on a thread of their own with short orders, and so the game need not wait for them.
/// </summary>
internal sealed unsafe class BoneBuffer : IDisposable
{
    /// <summary>
    /// The columns of one draw begin at a multiple of this: 256 bytes, the most that a driver may ask for.
    /// </summary>
    public const int Step = 16;

    private const int MostColumns = 192;

    private readonly Gl gl;
    private readonly uint id;
    private Vector4[] padded = new Vector4[16384];

    public BoneBuffer(Gl gl)
    {
        (this.gl, id) = (gl, gl.GenBuffer());
        Fill([]);
    }

    public void Fill(ReadOnlySpan<Vector4> columns)
    {
        // The shader's room for bones may reach beyond the last mesh's.
        int count = columns.Length + MostColumns;
        if (padded.Length < count)
            padded = new Vector4[count * 2];
        columns.CopyTo(padded);
        gl.BindBuffer(BufferTargetARB.UniformBuffer, id);
        fixed (Vector4* first = padded)
        {
            gl.BufferData(
                BufferTargetARB.UniformBuffer,
                (nuint)(count * sizeof(Vector4)),
                first,
                BufferUsageARB.StreamDraw
            );
        }
    }

    public void Bind(int firstColumn) =>
        gl.BindBufferRange(
            BufferTargetARB.UniformBuffer,
            0,
            id,
            firstColumn * sizeof(Vector4),
            (nuint)(MostColumns * sizeof(Vector4))
        );

    public void Dispose() => gl.DeleteBuffer(id);
}
