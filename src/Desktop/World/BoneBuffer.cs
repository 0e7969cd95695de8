using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// Holds the matrices of all bones that a camera draws. They are uploaded together. For each mesh, the game then only
/// says where its matrices begin, which drivers accept without making the game wait.
/// </summary>
internal sealed unsafe class BoneBuffer : IDisposable
{
    /// <summary>
    /// The columns of each mesh must begin at a multiple of this. It is 256 bytes, the largest alignment that a driver
    /// may ask for.
    /// </summary>
    public const int Alignment = 16;

    /// <summary>Size of the array in mesh.vert: 64 bones with three columns each.</summary>
    private const int ColumnsInShader = 192;

    private readonly Gl gl;
    private readonly uint buffer;
    private Vector4[] paddedColumns = new Vector4[16384];

    public BoneBuffer(Gl gl)
    {
        this.gl = gl;
        buffer = gl.GenBuffer();
        Upload([]);
    }

    /// <summary>Uploads the columns of all matrices. Replaces those from before.</summary>
    public void Upload(ReadOnlySpan<Vector4> columns)
    {
        // The shader's array always has the same size, so for the last mesh it reaches beyond the given columns.
        int count = columns.Length + ColumnsInShader;
        if (paddedColumns.Length < count)
            paddedColumns = new Vector4[count * 2];
        columns.CopyTo(paddedColumns);
        gl.BindBuffer(BufferTargetARB.UniformBuffer, buffer);
        nuint byteCount = (nuint)(count * sizeof(Vector4));
        fixed (Vector4* first = paddedColumns)
            gl.BufferData(BufferTargetARB.UniformBuffer, byteCount, first, BufferUsageARB.StreamDraw);
    }

    /// <summary>Lets the shader read the matrices that begin at the given column.</summary>
    public void Bind(int firstColumn)
    {
        int start = firstColumn * sizeof(Vector4);
        nuint byteCount = (nuint)(ColumnsInShader * sizeof(Vector4));
        gl.BindBufferRange(BufferTargetARB.UniformBuffer, index: 0, buffer, start, byteCount);
    }

    public void Dispose() => gl.DeleteBuffer(buffer);
}
