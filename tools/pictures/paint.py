"""Turns drawings into PNG files with the libraries that the game itself reads and paints its drawings with."""
import ctypes
import ctypes.util
import functools


@functools.cache
def load(name):
    found = ctypes.util.find_library(name)
    if not found:
        raise FileNotFoundError(f"the library {name}, which paints pictures, is not installed")
    return ctypes.CDLL(found)


def save(drawing, path):
    sdl, images = load("SDL2"), load("SDL2_image")
    sdl.SDL_RWFromConstMem.restype = images.IMG_LoadSVG_RW.restype = ctypes.c_void_p
    data = drawing.encode()
    reader = ctypes.c_void_p(sdl.SDL_RWFromConstMem(data, len(data)))
    surface = ctypes.c_void_p(images.IMG_LoadSVG_RW(reader))
    sdl.SDL_RWclose(reader)
    if not surface or images.IMG_SavePNG(surface, str(path).encode()) != 0:
        raise OSError(f"{path} cannot be painted")
    sdl.SDL_FreeSurface(surface)
