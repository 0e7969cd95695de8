using System.Text;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>One compiled pair of the shaders beside this file, with its uniforms looked up once.</summary>
internal sealed unsafe class WorldProgram : IDisposable
{
    public const int PictureSlot = 0, NoiseSlot = 1, ShadowSlot = 2, HaloSlot = 3, WideHaloSlot = 4;

    private readonly uint id;
    private readonly int sceneAt, viewProjectionAt, shadowMatrixAt, lookAt;
    private int sceneStamp = -1;

    public WorldProgram(string vertexFile, string fragmentFile, string defines)
    {
        string shared = defines + Source("scene.glsl") + (vertexFile == "mesh.vert" ? Source("light.glsl") + Source("between.glsl") : "");
        byte[] Stage(string direction, string file) => Terminated($"#version 330\n#define BETWEEN {direction}\n{shared}{Source(file)}");
        fixed (byte* vertex = Stage("out", vertexFile), fragment = Stage("in", fragmentFile))
            id = Rlgl.LoadShaderCode((sbyte*)vertex, (sbyte*)fragment);
        if (id == 0 || id == Rlgl.GetShaderIdDefault())
            throw new NotSupportedException($"The graphics driver refused the shaders {vertexFile} and {fragmentFile} with:\n{defines}");

        sceneAt = Locate("scene");
        viewProjectionAt = Locate("viewProjection");
        shadowMatrixAt = Locate("shadowMatrix");
        lookAt = Locate("look");
        Rlgl.EnableShader(id);
        (string, int)[] samplers =
        [
            ("picture", PictureSlot), ("noise", NoiseSlot), ("shadowMap", ShadowSlot), ("halo", HaloSlot), ("wideHalo", WideHaloSlot),
        ];
        foreach (var (name, slot) in samplers)
            Rlgl.SetUniform(Locate(name), &slot, (int)ShaderUniformDataType.Int, 1);
    }

    public void Use() => Rlgl.EnableShader(id);

    public void Use(SceneUniforms scene)
    {
        Use();
        if (sceneStamp == scene.Stamp)
            return;
        sceneStamp = scene.Stamp;
        Set(sceneAt, scene.Values);
        var (viewProjection, shadow) = (scene.ViewProjection, scene.ShadowMatrix);
        Rlgl.SetUniformMatrices(viewProjectionAt, &viewProjection, 1);
        Rlgl.SetUniformMatrices(shadowMatrixAt, &shadow, 1);
    }

    public void SetLook(params ReadOnlySpan<Vector4> values) => Set(lookAt, values);

    public void Dispose() => Rlgl.UnloadShaderProgram(id);

    private static void Set(int location, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* first = values)
            Rlgl.SetUniform(location, first, (int)ShaderUniformDataType.Vec4, values.Length);
    }

    private static byte[] Terminated(string text) => Encoding.UTF8.GetBytes(text + '\0');

    private static string Source(string file)
    {
        using var reader = new StreamReader(typeof(WorldProgram).Assembly.GetManifestResourceStream($"World/{file}")!);
        return reader.ReadToEnd();
    }

    private int Locate(string name)
    {
        fixed (byte* text = Terminated(name))
            return Rlgl.GetLocationUniform(id, (sbyte*)text);
    }
}
